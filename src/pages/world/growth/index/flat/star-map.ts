import { clamp } from '@vueuse/core'
import type { Engram } from '@/api/modules/growth'
import { engramLabel, engramLineOrder, engramStarPosition } from '@/features/growth/engrams'
import type { Point } from '@/utils/drawing'
import { readNumber } from '@/utils/format/values'

// The flat star map of the page and of the share card. Positions are percent of the stage.

// prettier-ignore
export const starDustTable: [x: number, y: number, size: number, opacity: number][] = [
  [10, 4, 4, 0.5], [44, 5, 3, 0.35], [88, 8, 4, 0.4], [70, 14, 3, 0.3], [6, 24, 4, 0.4],
  [34, 21, 3, 0.28], [92, 30, 4, 0.45], [54, 38, 3, 0.32], [10, 42, 4, 0.34], [82, 49, 3, 0.36],
  [30, 54, 4, 0.3], [62, 60, 3, 0.34], [5, 64, 4, 0.3], [46, 71, 3, 0.32], [86, 77, 4, 0.38],
  [24, 84, 3, 0.3], [67, 87, 4, 0.34], [9, 92, 3, 0.3], [52, 96, 4, 0.32], [33, 98, 3, 0.28],
]

export const flatStars = (engrams: readonly Engram[]) =>
  engrams.slice(0, engramLineOrder.length).map((engram, index) => {
    const brightness = 0.45 + 0.55 * clamp(readNumber(engram.decayed_strength), 0, 1)
    const core = Math.round(38 + 44 * brightness)
    return {
      ...engramStarPosition(engram, index),
      brightness,
      core,
      glow: Math.round(2.5 * core),
      label: engramLabel(engram),
    }
  })

export type FlatStar = ReturnType<typeof flatStars>[number]

/** An SVG path that runs smoothly through the stars in their link order. */
export function linkPath(
  stars: readonly FlatStar[],
  place = (x: number, y: number): Point => [x, y],
): string {
  const points = engramLineOrder.flatMap(index => stars[index] ?? []).map(({ x, y }) => place(x, y))
  const control = (from: Point, ahead: Point, behind: Point) =>
    from.map((part, axis) => +(part + (ahead[axis] - behind[axis]) / 6).toFixed(2))
  const segments = points.slice(1).map((to, index) => {
    const from = points[index]
    return `C${[control(from, to, points[index - 1] ?? from), control(to, from, points[index + 2] ?? to), to].join(' ')}`
  })
  return segments.length ? `M${points[0].join()}${segments.join('')}` : ''
}

/** An SVG path of a five-pointed star. */
export function starPath([x, y]: Point, radius: number): string {
  const corners = Array.from({ length: 10 }, (_, index) => {
    const reach = index % 2 ? (radius * 17) / 42 : radius
    const angle = (index * Math.PI) / 5
    return [x + reach * Math.sin(angle), y - reach * Math.cos(angle)]
  })
  return `M${corners.join('L')}Z`
}

export const starColors: [stop: number, color: string][] = [
  [0, '#FFFFFF'],
  [0.38, '#FFF6E2'],
  [0.7, '#FFE1A8'],
  [1, '#F0C48F'],
]
