/*
 * Draws two framed covers: a pale sheet lying on feathers, or a film strip, which serves any
 * `decor` other than `feather`.
 */
import type { Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { insetFrame, leaf, rectangle, steps, times } from '../ornaments'
import type { CoverTemplate } from '../templates'

/**
 * The sheet comes last, so it hides the parts of the feathers that reach under it.
 */
const sheetOnFeathers = (): Shape[] => [
  ...times(7, index => [
    leaf([65 + 26 * index, 486 - 5 * index], 53, -0.6, withAlpha('#fff5df', 0.22)),
    leaf([200 - 20 * index, 65 - 5 * index], 40, 2.2, withAlpha('#fff5df', 0.23)),
  ]).flat(),
  rectangle(27, 73, 251, 342, '#f7efdf'),
]

function filmStrip(accent: string): Shape[] {
  const faint = withAlpha(accent, 0.4)
  // 20 rows, from y = 35 to 453. Both columns lie 7 from their edge, outside the frames.
  const holes = steps(35, 458, 22).flatMap(y => [
    rectangle(7, y, 5, 9, faint),
    rectangle(293, y, 5, 9, faint),
  ])
  return [insetFrame(18, accent), insetFrame(23, faint), ...holes]
}

export const frame = ({ decor, accent }: CoverTemplate): Shape[] =>
  decor === 'feather' ? sheetOnFeathers() : filmStrip(accent)
