/*
 * Draws the outdoor covers from back to front: a diagonal gradient, an optional sun, four ridges,
 * three wind lines and a few dots. Colours are looked up by template `id`, while `decor` decides
 * the shapes.
 */
import type { Point, Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { curve, dot, glow, height, placed, rectangle, times, width } from '../ornaments'
import type { CoverTemplate } from '../templates'

const gradientEnds: Partial<Record<string, string>> = { forest: '#3e624f', sky: '#346692', sea: '#b0ced4' }
/**
 * An id without an entry, such as `sea`, uses the template's accent.
 */
const ridgeColors: Partial<Record<string, string>> = { forest: '#c4d4b2', sky: '#c4e3e9' }
const sun: Point = [218, 103]
// prettier-ignore
const specks: Point[] = [[38, 100], [248, 197], [186, 50]]

function ridge({ id, decor, accent }: CoverTemplate, index: number): Shape {
  // Later ridges start 27 lower and are more opaque, with alpha from 0.11 to 0.26. The path
  // follows the crest, then runs down the right edge and back along the bottom.
  const base = 345 + 27 * index
  const crest =
    decor === 'mountains'
      ? `L50,${base - 65} L130,${base + 17} L204,${base - 96} L${width},${base + 10}`
      : `C75,${base - 36} 170,${base + 75} ${width},${base - 20}`
  const fill = withAlpha(ridgeColors[id] ?? accent, 0.11 + 0.05 * index)
  return { kind: 'path', path: `M0,${base + 30} ${crest} V${height} H0 Z`, fill }
}

export function landscape(template: CoverTemplate): Shape[] {
  const { id, decor, background, ink } = template
  const colors = [background, gradientEnds[id] ?? '#f6dfc4']
  // Starts and ends outside the canvas, so no line end shows.
  const wind = curve('M-10,145 C90,112 150,189 320,130', withAlpha(ink, 0.18), 0.7)
  return [
    rectangle(0, 0, width, height, { from: [0, 0], to: [width, height], colors }),
    ...(decor === 'sun' ? [glow(sun, 96, '#fff3cc', 0.7), dot(sun, 31, '#f9e3bb')] : []),
    ...times(4, index => ridge(template, index)),
    ...times(3, index => placed([0, 17 * index], 0, [wind])),
    ...specks.map(at => dot(at, 0.8, withAlpha(ink, 0.5))),
  ]
}
