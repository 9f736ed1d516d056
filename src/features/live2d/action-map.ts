import { firstText, readObject } from '@/utils/format/values'
import { live2dStableFile, readIndex } from './manifest'

export type ActionKind = 'expressions' | 'motions'

export interface Live2dActionTarget {
  type: 'expression' | 'motion'
  internalName: string
  file: string
  /** Motions only. */
  group?: string
  index?: number
}

/** The owner's names for a model's expressions and motions. */
export type Live2dActionMap = Record<ActionKind, Record<string, Live2dActionTarget>>

function readTarget(kind: ActionKind, value: unknown): Live2dActionTarget {
  const { internalName, name, file, group, index } = readObject(value)
  const target = { internalName: firstText(internalName, name), file: live2dStableFile(firstText(file)) }
  return kind === 'motions'
    ? { type: 'motion', ...target, group: firstText(group), index: readIndex(index, 0) }
    : { type: 'expression', ...target }
}

/** Reads a stored map, a record or its JSON, and drops the entries that are unusable. */
export function normalizeLive2dActionMap(stored: unknown): Live2dActionMap {
  const map = readObject(stored)
  const read = (kind: ActionKind) =>
    Object.fromEntries(
      Object.entries(readObject(map[kind]))
        .filter(([label, value]) => label.trim() && value && typeof value === 'object')
        .map(([label, value]) => [label.trim(), readTarget(kind, value)]),
    )
  return { expressions: read('expressions'), motions: read('motions') }
}
