import { BaseSequencer, type TestSpecification } from 'vitest/node'

const isFlow = ({ moduleId }: TestSpecification) => moduleId.includes('/e2e/flows/')

/**
 * Starts the flows before the other browser tests. On a clean clone Vitest goes by file size, and would end with the
 * short files that walk every page, on one worker while the others are idle.
 */
export class FlowsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files)
    return [...sorted.filter(isFlow), ...sorted.filter(file => !isFlow(file))]
  }
}
