import type { ActionKind, Live2dActionMap, Live2dActionTarget } from '@/features/live2d/action-map'
import {
  expressionEntries,
  fileNameOf,
  live2dStableFile,
  live2dStripFile,
  motionEntries,
  type Live2dManifest,
  type ManifestEntry,
} from '@/features/live2d/manifest'

/** An expression or motion that the owner can name. */
export interface Live2dOption {
  key: string
  kind: ActionKind
  name: string
  /** The file's name, if it differs from `name`. */
  tag: string
  target: Live2dActionTarget
}

export type Live2dOptions = Record<ActionKind, Live2dOption[]>

function toOption(kind: ActionKind, entry: ManifestEntry): Live2dOption {
  const { group, index } = entry
  const name = live2dStripFile(entry.file || entry.name || group || entry.id)
  const file = live2dStableFile(entry.path)
  const tag = live2dStripFile(file) === name ? '' : fileNameOf(file)
  const [key, target]: [string, Live2dActionTarget] =
    kind === 'motions'
      ? [`${group}:${index}:${file || name}`, { type: 'motion', internalName: name, group, index, file }]
      : [name, { type: 'expression', internalName: entry.name || name, file }]
  return { key, kind, name, tag, target }
}

export function buildLive2dOptions(manifest: Live2dManifest): Live2dOptions {
  function build(kind: ActionKind, entries: ManifestEntry[]) {
    const options = new Map<string, Live2dOption>()
    for (const option of entries.map(entry => toOption(kind, entry)))
      if (option.name && !options.has(option.key)) options.set(option.key, option)
    return [...options.values()]
  }
  return {
    expressions: build('expressions', expressionEntries(manifest)),
    motions: build('motions', motionEntries(manifest)),
  }
}

const hasSamePlace = (one: Live2dActionTarget, other: Live2dActionTarget) =>
  (['group', 'index', 'internalName'] as const).every(field => one[field] === other[field])

/** 0 for another action. The file's name outlasts a new package's folders and order, so it counts more than the place. */
function likeness(stored: Live2dActionTarget, { target }: Live2dOption): number {
  const place = Number(hasSamePlace(stored, target))
  if (!stored.file || live2dStripFile(stored.file) !== live2dStripFile(target.file)) return place
  return (stored.file === target.file ? 4 : 2) + place
}

/** In a map that `cleanLive2dActionMap` has matched to the model. */
const designates = (target: Live2dActionTarget, option: Live2dOption) =>
  target.file === option.target.file && hasSamePlace(target, option.target)

export const labelOf = (map: Live2dActionMap, option: Live2dOption): string =>
  Object.entries(map[option.kind]).find(([, target]) => designates(target, option))?.[0] ?? ''

/** The map with this as the option's only label. Another option that had the label loses it. */
export function withLabel(map: Live2dActionMap, option: Live2dOption, text: string): Live2dActionMap {
  const labels = Object.entries(map[option.kind]).filter(([, target]) => !designates(target, option))
  if (text.trim()) labels.push([text.trim(), option.target])
  return { ...map, [option.kind]: Object.fromEntries(labels) }
}

/** Matches every label to the current model again, and drops those whose target it lacks. */
export function cleanLive2dActionMap(map: Live2dActionMap, options: Live2dOptions): Live2dActionMap {
  const clean = (kind: ActionKind) =>
    Object.fromEntries(
      Object.entries(map[kind]).flatMap(([label, stored]) => {
        const [best] = options[kind]
          .map(option => ({ option, score: likeness(stored, option) }))
          .sort((a, b) => b.score - a.score)
        return best?.score ? [[label, best.option.target] as const] : []
      }),
    )
  return { expressions: clean('expressions'), motions: clean('motions') }
}
