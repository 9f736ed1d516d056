import { firstText, readObject } from '@/utils/format/values'

/** What the service found in a model package, and the owner's `transform`. Unknown keys pass through. */
export type Live2dManifest = Record<string, unknown>

/** A file's path without the parts of a signed URL that change. */
export function live2dStableFile(url: string): string {
  let path = url.trim()
  const objectPath = /[?&]objectPath=([^&#]*)/.exec(path)?.[1]
  try {
    if (objectPath) path = decodeURIComponent(objectPath)
  } catch {
    path = objectPath!
  }
  return path.split(/[?#]/)[0]
}

export const fileNameOf = (url: string): string => live2dStableFile(url).split(/[/\\]/).pop()!

export const live2dStripFile = (url: string): string =>
  fileNameOf(url).replace(/(\.(exp3|motion3|mtn))?\.json$/i, '')

export const readIndex = (value: unknown, fallback: number): number =>
  Number.isInteger(Number(value ?? NaN)) && Number(value) >= 0 ? Number(value) : fallback

/** An expression or motion of a manifest, whichever of its spellings the service used. */
export interface ManifestEntry {
  name: string
  /** An entry that is only a text has it here. */
  file: string
  /** `file`, else the path under the key `motion`. */
  path: string
  group: string
  index: number
  id: string
  isText: boolean
}

export function readEntry(value: unknown, position = 0): ManifestEntry {
  const isText = typeof value === 'string'
  const entry = isText ? { file: value } : readObject(value)
  const file = firstText(entry.file, entry.File)
  return {
    name: firstText(entry.name, entry.Name),
    file,
    path: firstText(file, entry.motion, entry.Motion),
    group: firstText(entry.group, entry.Group),
    index: readIndex(entry.index ?? entry.Index ?? entry.motionIndex ?? entry.MotionIndex, position),
    id: firstText(entry.id),
    isText,
  }
}

/** `expressions` is a list, or a record keyed by name. */
export const expressionEntries = ({ expressions }: Live2dManifest): ManifestEntry[] =>
  (Array.isArray(expressions) ? expressions : Object.keys(readObject(expressions))).map(readEntry)

/** `motions` is a list, or a record of groups. A group without entries stands for its own first motion. */
export function motionEntries({ motions }: Live2dManifest): ManifestEntry[] {
  if (Array.isArray(motions)) return motions.map(readEntry)
  return Object.entries(readObject(motions)).flatMap(([group, list]) =>
    (Array.isArray(list) && list.length ? list : [{}]).map((value, index) => {
      const entry = readEntry(value)
      return { ...entry, group: entry.group || group, index }
    }),
  )
}
