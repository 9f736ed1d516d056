import type { Engram } from '@/api/modules/growth'
import { shorten } from '@/utils/format/text'

const starPlaces = [
  [55, 10],
  [23, 21],
  [88, 32],
  [45, 51],
  [72, 66],
  [18, 75],
  [42, 90],
  [86, 57],
  [67, 84],
]

/** The order in which a line links the stars. */
export const engramLineOrder = [1, 0, 2, 7, 3, 4, 8, 6, 5]

export function engramLabel(engram?: Engram): string {
  if (engram?.tag) return engram.tag
  return shorten((engram?.content ?? '').replace(/\s/g, ''), 6)
}

export function engramStarPosition(engram: Engram | undefined, index: number) {
  const [x, y] = starPlaces[index % starPlaces.length]
  return { x: engram?.x ?? x, y: engram?.y ?? y }
}

/** "2026-01-08" → "01/08" */
export const formatMonthDay = (dateKey?: string | null): string => (dateKey ?? '').slice(5).replace('-', '/')
