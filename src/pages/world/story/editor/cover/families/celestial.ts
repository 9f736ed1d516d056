/*
 * Draws the night covers: a glow, a frame and scattered small stars, with either a crescent moon
 * or a constellation on top. The small stars come from the shared random sequence, the rest has
 * fixed places.
 */
import type { Point, Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { centerX, curve, dot, glow, insetFrame, rule, star, through, times } from '../ornaments'
import type { Random } from '../random'
import type { CoverTemplate } from '../templates'

function distantStar(accent: string, random: Random): Shape[] {
  const [x, y] = [29 + 247 * random(), 30 + 430 * random()]
  const isBehindText = y > 150 && y < 363 && x > 45 && x < 260
  // A star in the middle area is dropped to keep the text clear. It then takes two random values
  // instead of three, so changing these bounds also shifts the later stars and the grain.
  return isBehindText ? [] : [dot([x, y], 0.3 + 0.65 * random(), withAlpha(accent, 0.7))]
}

/**
 * The moon is a disc of radius 25, partly covered by a background-coloured one of radius 23 set 12
 * to the right and 8 up. The order matters.
 */
const crescent = ({ background, accent }: CoverTemplate): Shape[] => [
  dot([centerX, 89], 25, accent),
  dot([164.5, 81], 23, background),
  star([192, 89], 5, accent),
]

// prettier-ignore
const brightStars: Point[] = [[70, 70], [158, 61], [232, 113], [254, 410], [57, 389]]

const constellation = ({ accent }: CoverTemplate): Shape[] => [
  ...brightStars.map(at => star(at, 4, accent)),
  curve(through(brightStars.slice(0, 3)), withAlpha(accent, 0.3)),
]

export function celestial(template: CoverTemplate, random: Random): Shape[] {
  const { decor, background, accent } = template
  return [
    glow([210, 120], 245, '#8d759f', 0.23),
    insetFrame(19, withAlpha(accent, 0.5)),
    ...times(60, () => distantStar(accent, random)).flat(),
    ...(decor === 'moon' ? crescent(template) : constellation(template)),
    rule(127, 178, 407, accent),
    dot([centerX, 407], 2, background),
  ]
}
