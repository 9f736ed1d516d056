/*
 * Draws the watercolour covers: 24 random patches of colour, a glow of the background colour over
 * the middle, then rain or petals if `decor` asks for them, and a short rule.
 */
import type { Point, Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { centerX, flower, glow, height, leaf, line, rule, times, white, width } from '../ornaments'
import type { Random } from '../random'
import type { CoverTemplate } from '../templates'

/**
 * The `mint` id wins over `decor`. Each palette needs three entries, because the patches pick
 * theirs with `index % 3`.
 */
function paletteOf({ id, decor, accent }: CoverTemplate): string[] {
  if (id === 'mint') return ['#6eae92', '#bad276', '#72b3bf']
  return decor === 'pearl' ? ['#b3cecb', '#d8b8c8', '#cec5a7'] : [accent, accent, white]
}

function raindrop(random: Random): Shape {
  // Takes three random values per drop. The streak leans 3 to the left and falls between 12 and
  // 34.
  const [x, y] = [random() * width, random() * height]
  return line([x, y], [x - 3, y + 12 + 22 * random()], withAlpha(white, 0.23), 0.7)
}

// prettier-ignore
const petalPlaces: Point[] = [[29, 63], [260, 40], [22, 374], [278, 440]]

const petals = (accent: string): Shape[] =>
  petalPlaces.flatMap(([x, y], index) => [
    leaf([x, y], 15, 1.6 * index, withAlpha(accent, 0.38)),
    flower([x + 10, y + 13], 6, 6, withAlpha(accent, 0.4), accent),
  ])

export function wash(template: CoverTemplate, random: Random): Shape[] {
  const { decor, background, ink, accent } = template
  const palette = paletteOf(template)
  // A patch takes four values in argument order: x, y, radius, alpha. With rain the total is 24 *
  // 4 + 90 * 3, which the grain test relies on.
  return [
    ...times(24, index =>
      glow(
        [random() * width, random() * height],
        35 + 110 * random(),
        palette[index % 3],
        0.15 + 0.16 * random(),
      ),
    ),
    glow([centerX, height / 2], 170, background, 0.7),
    ...(decor === 'rain' ? times(90, () => raindrop(random)) : []),
    ...(decor === 'petals' ? petals(accent) : []),
    rule(132, 173, 420, withAlpha(ink, 0.4)),
  ]
}
