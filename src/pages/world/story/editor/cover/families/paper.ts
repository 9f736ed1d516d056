/*
 * Draws the plain paper covers in two independent layers: a woven texture chosen by `decor`, and
 * ruled lines with small ornaments chosen by `layout`.
 */
import type { Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { centerX, flower, height, insetFrame, line, rule, steps, width } from '../ornaments'
import type { Random } from '../random'
import type { CoverTemplate } from '../templates'

function weave({ decor, accent }: CoverTemplate, random: Random): Shape[] {
  // Other decors return before taking a random value, so their grain starts at the beginning of
  // the sequence.
  if (decor !== 'linen' && decor !== 'grid') return []
  const [step, alpha] = decor === 'linen' ? [2.3, 0.17] : [15, 0.24]
  const color = withAlpha(accent, alpha)
  // One random value per line, vertical lines first. It tilts the far end by less than one unit. A
  // step of 2.3 gives 133 + 213 lines, a step of 15 gives 21 + 33.
  return [
    ...steps(0, width, step).map(x => line([x, 0], [x + random(), height], color, 0.35)),
    ...steps(0, height, step).map(y => line([0, y], [width, y + random()], color, 0.35)),
  ]
}

function rules({ layout, ink, accent }: CoverTemplate): Shape[] {
  switch (layout) {
    case 'foreword':
      return [rule(32, 69, 42, accent, 1), rule(32, 273, 445, withAlpha(accent, 0.5))]
    case 'journal':
      return [
        rule(30, 130, 55, ink),
        rule(175, 275, 55, ink),
        flower([centerX, 55], 7, 5, accent, ink),
        rule(30, 275, 418, ink),
      ]
    case 'book':
      return [insetFrame(18, withAlpha(accent, 0.4)), rule(36, 269, 146, accent), rule(36, 95, 435, accent)]
    default:
      return [
        rule(133, 172, 87, withAlpha(accent, 0.6)),
        flower([centerX, 406], 5, 4, withAlpha(accent, 0.4), accent),
      ]
  }
}

export const paper = (template: CoverTemplate, random: Random): Shape[] => [
  ...weave(template, random),
  ...rules(template),
]
