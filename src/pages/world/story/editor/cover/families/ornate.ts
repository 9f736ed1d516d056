/*
 * Draws the ornamental covers: three nested frames with either a bow over two arches, or corner
 * flourishes joined by vines or scrolls. Each motif is described once and then turned, mirrored or
 * inset to make its counterparts.
 */
import type { Point, Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { bow, centerX, curve, flower, insetFrame, leaf, placed, sprig } from '../ornaments'
import type { CoverTemplate } from '../templates'

/**
 * `inset` moves the sides and the bottom inwards while both top ends stay put, so the arches meet
 * under the bow. With 4, the left side goes from 31 to 35 and the right from 274 to 270.
 */
const arch = (inset: number) =>
  `M126,66 C${25 + inset},120 ${28 + inset},160 ${31 + inset},252 C28,397 65,450 152,${453 - inset} ` +
  `C239,450 277,397 ${274 - inset},252 C${277 - inset},160 ${280 - inset},120 179,66`

const bowWithArches = ({ ink }: CoverTemplate): Shape[] => [
  bow([centerX, 65], 1.2, ink),
  curve(arch(0), withAlpha(ink, 0.85), 0.8),
  curve(arch(4), withAlpha(ink, 0.45), 0.8),
]

// prettier-ignore
const cornersClockwise: Point[] = [[26, 26], [279, 26], [279, 462], [26, 462]]

function flourishes({ ink, accent }: CoverTemplate): Shape[] {
  const shapes = [
    curve('M0,55 C32,31 -8,21 17,8 C39,-3 35,25 20,20 C10,8 27,2 55,0', ink, 0.65),
    leaf([3, 42], 12, 0.6, accent, true),
    leaf([42, 3], 12, 1.1, accent, true),
    flower([8, 8], 5, 5, withAlpha(accent, 0.3), ink),
  ]
  // The motif is drawn for the top left corner and gains a quarter turn per index, so the corners
  // must stay in clockwise order.
  return cornersClockwise.map((at, index) => placed(at, (index * Math.PI) / 2, shapes))
}

/**
 * The second vine is the first one turned half a circle around the canvas centre.
 */
const vines = ({ accent }: CoverTemplate): Shape[] => [
  sprig([33, 349], 131, 0.04, accent, true),
  sprig([272, 139], 131, Math.PI + 0.04, accent, true),
]

function scrolls({ accent }: CoverTemplate): Shape[] {
  const shapes = [curve('M0,5 C30,-30 65,28 80,-4 C97,-29 47,-24 62,-2', accent)]
  // A negative x scale mirrors the scroll to the left, a negative y scale flips it for the bottom.
  return [1, -1].flatMap((side): Shape[] => [
    { kind: 'group', at: [centerX, 60], scale: [side, 1], shapes },
    { kind: 'group', at: [centerX, 426], scale: [side, -1], shapes },
  ])
}

export function ornate(template: CoverTemplate): Shape[] {
  const { decor, accent } = template
  const frames = [
    insetFrame(13, withAlpha(accent, 0.6)),
    insetFrame(20, accent),
    insetFrame(23, withAlpha(accent, 0.3)),
  ]
  if (decor === 'bow') return [...frames, ...bowWithArches(template)]
  return [...frames, ...flourishes(template), ...(decor === 'floral' ? vines(template) : scrolls(template))]
}
