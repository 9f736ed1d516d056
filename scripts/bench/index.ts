/**
 * `npm run bench` runs every topic, `npm run bench -- chat` one. A topic is a file in this folder whose default
 * export measures the built app and returns the rows of a table.
 */
import { readdirSync } from 'node:fs'
import buildApp from '../../e2e/support/build'
import { cpuSlowdown } from './support'

interface Topic {
  default: () => Promise<object[]>
  /** Set by a topic that measures no time, and so does not slow the CPU down. */
  atFullSpeed?: boolean
}

const all = readdirSync(new URL('.', import.meta.url))
  .filter(file => file.endsWith('.ts') && file !== 'index.ts')
  .map(file => file.replace('.ts', ''))
const asked = process.argv.slice(2)
const unknown = asked.find(topic => !all.includes(topic))
if (unknown) throw new Error(`There is no topic "${unknown}"; choose from ${all.join(', ')}`)

await buildApp()
for (const topic of asked.length ? asked : all) {
  const { default: measure, atFullSpeed } = (await import(`./${topic}.ts`)) as Topic
  console.log(`\n${topic}${atFullSpeed ? '' : ` (CPU slowed ${cpuSlowdown} times)`}`)
  console.table(await measure())
}
