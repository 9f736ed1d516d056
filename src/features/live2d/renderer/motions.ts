import { live2dStripFile, readEntry } from '../manifest'

export interface MotionTarget {
  group?: string
  index?: number
  name?: string
  file?: string
}

const normalizeMotionKey = (text: string) => live2dStripFile(text).toLowerCase()

function keyOfDefinition(definition: unknown) {
  const { path, name } = readEntry(definition)
  return normalizeMotionKey(path || name)
}

/** Finds a motion of the model by its file or name, else by group and index, else as the first of its group. */
export function resolveMotionTarget(
  definitions: Record<string, unknown[] | undefined>,
  { group = '', index = 0, name, file }: MotionTarget,
): { group: string; index: number } | undefined {
  const groups = Object.keys(definitions)
  const hasGroup = groups.includes(group)
  const key = normalizeMotionKey(file || name || group)
  for (const candidate of hasGroup ? [group] : groups) {
    const found = definitions[candidate]?.findIndex(entry => keyOfDefinition(entry) === key) ?? -1
    if (key && found >= 0) return { group: candidate, index: found }
  }
  if (hasGroup && definitions[group]?.[index]) return { group, index }
  const similar = group && groups.find(other => normalizeMotionKey(other) === normalizeMotionKey(group))
  return similar ? { group: similar, index: 0 } : undefined
}
