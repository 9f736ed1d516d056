/*
 * Draws the plant covers: a thin frame and, by `decor`, a wreath, daisies, roses with sprigs, or
 * sprigs alone. It takes no random values, so the positions are fixed here in canvas units.
 */
import type { Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { curve, flower, insetFrame, leaf, polar, sprig, through, times, width } from '../ornaments'
import type { CoverTemplate } from '../templates'

type Blossom = [x: number, y: number, radius: number]

// prettier-ignore
const daisies: Blossom[] = [[35, 46, 18], [258, 88, 23], [26, 308, 14], [268, 400, 20], [59, 435, 17], [248, 26, 9]]
// prettier-ignore
const roses: Blossom[] = [[42, 49, 16], [64, 68, 10], [259, 431, 17], [238, 410, 11]]

function wreath(accent: string): Shape[] {
  const color = withAlpha(accent, 0.72)
  // The angle runs from -1.05 to 1.05 radians, giving 13 leaves down the left side. Index 6 has
  // angle 0 and sits furthest out, at (27, 245). Its partner is mirrored to x = 278 with the turn
  // negated.
  const leaves = times(13, index => {
    const angle = (2.1 * index) / 12 - 1.05
    const [x, y] = [151 - 124 * Math.cos(angle), 245 + 189 * Math.sin(angle)]
    return [leaf([x, y], 8, angle - 0.7, color), leaf([width - x, y], 8, 0.7 - angle, color)]
  })
  const stems = 'M80,72 C-4,176 4,337 97,417 M225,72 C309,176 301,337 208,417'
  return [curve(stems, withAlpha(accent, 0.5)), ...leaves.flat()]
}

/**
 * Sprigs come in pairs, the second turned about half a circle from the first, so they grow from
 * opposite sides. The second pair is shorter and fainter.
 */
const sprigs = (color: string): Shape[] => [
  sprig([39, 128], 99, -0.2, withAlpha(color, 0.75)),
  sprig([266, 365], 99, Math.PI - 0.2, withAlpha(color, 0.75)),
  sprig([250, 86], 62, 0.5, withAlpha(color, 0.36)),
  sprig([51, 414], 62, 3.6, withAlpha(color, 0.36)),
]

function rose([x, y, radius]: Blossom, accent: string): Shape[] {
  // 91 points wind outwards from the centre for 19.8 radians, a little over three turns, and end
  // at 0.85 of the radius. For radius 16 that is 13.6.
  const spiral = times(91, index => polar([x, y], 0.22 * index, (0.85 * radius * index) / 90))
  return [flower([x, y], radius, 7, withAlpha(accent, 0.3), accent), curve(through(spiral), accent, 0.65)]
}

function plants({ decor, accent }: CoverTemplate): Shape[] {
  switch (decor) {
    case 'wreath':
      return wreath(accent)
    case 'daisies':
      return daisies.map(([x, y, radius]) => flower([x, y], radius, 7, '#fffdf3', '#e9baaa'))
    case 'roses':
      return [...sprigs('#96a388'), ...roses.flatMap(blossom => rose(blossom, accent))]
    default:
      return sprigs(accent)
  }
}

export const botanical = (template: CoverTemplate): Shape[] => [
  insetFrame(19, withAlpha(template.accent, 0.4)),
  ...plants(template),
]
