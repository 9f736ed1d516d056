/*
 * Draws the covers with a bow at the top and a flower at the bottom. `gingham` and `lace` put a
 * scalloped card behind them, other decors a double frame, and `cherries` adds fruit and a smaller
 * bow.
 */
import type { Point, Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import {
  bow,
  centerX,
  curve,
  dot,
  flower,
  height,
  insetFrame,
  leaf,
  line,
  placed,
  rectangle,
  steps,
  width,
} from '../ornaments'
import type { CoverTemplate } from '../templates'

const cream = '#fffaf2'
const green = '#89936a'
// prettier-ignore
const cherryPlaces: Point[] = [[43, 131], [264, 375], [58, 419], [259, 40]]

/**
 * Bands of 13 repeat every 26 in both directions. They are translucent, so the crossings look
 * denser: two layers of alpha 0.4 cover 0.64.
 */
const checks = (color: string): Shape[] => [
  ...steps(0, width, 26).map(x => rectangle(x, 0, 13, height, color)),
  ...steps(0, height, 26).map(y => rectangle(0, y, width, 13, color)),
]

/**
 * The dots are centred on the card's edges in the card's own colour, so just their outer halves
 * show as scallops. The thin outline runs 8 inside the edges.
 */
const scallopedCard = (ink: string): Shape[] => [
  rectangle(27, 48, 251, 392, cream),
  ...steps(49, 440, 10).flatMap(y => [dot([27, y], 4.8, cream), dot([278, y], 4.8, cream)]),
  ...steps(27, 278, 10).flatMap(x => [dot([x, 48], 4.8, cream), dot([x, 440], 4.8, cream)]),
  curve('M35,56 h235 v376 h-235 Z', withAlpha(ink, 0.4)),
]

/**
 * Coordinates are relative to `at`, where both stalks meet.
 */
const cherries = (at: Point, { ink, accent }: CoverTemplate): Shape =>
  placed(at, 0, [
    line([0, 0], [-8, 20], green),
    line([0, 0], [5, 21], green),
    dot([-8, 22], 5.5, accent),
    dot([5, 23], 5.5, ink),
    leaf([0, 0], 5, 1, green),
    dot([-9, 20], 1, '#fbd5ce'),
  ])

export function ribbon(template: CoverTemplate): Shape[] {
  const { decor, ink, accent } = template
  return [
    ...(decor === 'gingham' ? checks(withAlpha(accent, 0.4)) : []),
    ...(decor === 'gingham' || decor === 'lace'
      ? scallopedCard(ink)
      : [insetFrame(18, withAlpha(accent, 0.6)), insetFrame(22, withAlpha(accent, 0.22))]),
    bow([centerX, 72], decor === 'cherries' ? 0.65 : 0.9, accent),
    ...(decor === 'cherries' ? cherryPlaces.map(at => cherries(at, template)) : []),
    flower([centerX, 401], 5, 5, withAlpha(accent, 0.35), accent),
  ]
}
