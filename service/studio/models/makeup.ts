import { eye, eyeDistance, faceMap, irisPoint, lipLine, noseY } from './head'
import { below, type Coat, dot, layer, type Paint, spot } from './paint'

/** How much colour lies at a point of the face, from 0 to 1. */
type Area = (x: number, y: number) => number
/** Areas and their colours, the first at the bottom. */
export type Makeup = [color: string, area: Area][]

const faint =
  (area: Area, opacity: number): Area =>
  (x, y) =>
    opacity * area(x, y)
const cheeks: Area = (x, y) => 0.6 * spot(Math.abs(x) - 2.45, y + 2.65, 0.95, 0.55)
const nose: Area = (x, y) => 0.4 * spot(x, y - noseY + 0.05, 0.24, 0.18)
const tipsy: Area = (x, y) => Math.min(0.7, cheeks(x, y - 0.15) + 0.35 * spot(x, y + 2.15, 1.6, 0.35))
const mouth: Area = (x, y) =>
  0.8 * below(Math.abs(x), 0.52, 0.08) * below(Math.abs(y - lipLine(x)), 0.018, 0.02)
const bittenLips: Area = (x, y) => 0.95 * spot(x, y - lipLine(x) + 0.04, 0.4, 0.19)
const lids: Area = (x, y) => 0.6 * below(eyeDistance(x - Math.sign(x) * 0.12, y - 0.05), 1.3, 0.35)
const eyeRims: Area = (x, y) =>
  0.55 * below(eyeDistance(x, y), 1.1, 0.1) * below(y, eye.y, 0.3) * below(0.9, eyeDistance(x, y), 0.1)
const mole: Area = (x, y) => dot(x - 2.85, y + 2.3, 0.06)

const fullLips: Area = (x, y) => {
  const up = y - lipLine(x)
  const height = up > 0 ? 0.2 - 0.06 * spot(x, 0, 0.08) : 0.27
  return 0.9 * below(Math.sqrt((x / 0.52) ** 2 + (up / height) ** 2), 0.92, 0.14)
}

const freckleSpots = [
  [0.7, -2.1],
  [1.2, -2.4],
  [1.65, -2.3],
  [1.6, -2.75],
  [2.1, -2.55],
  [2.55, -2.4],
  [2.5, -2.85],
  [2.95, -2.6],
]
const freckles: Area = (x, y) =>
  y > -1.9
    ? 0
    : 0.7 *
      Math.max(
        ...freckleSpots.map(([atX, atY]) => spot(Math.abs(x) - atX, y - atY + 0.05 * Math.sign(x), 0.055)),
      )

/** A plum blossom between the brows. */
const foreheadFlower: Area = (x, y) =>
  below(Math.hypot(x, y - 0.35), 0.13 + 0.17 * Math.abs(Math.cos(2.5 * Math.atan2(x, y - 0.35))), 0.02) *
  (1 - dot(x, y - 0.35, 0.06))

/** `side` is 1 for the doll's left eye, -1 for its right. */
const lens =
  (side: number): Area =>
  (x, y) =>
    x * side > 0 ? below(Math.hypot(...irisPoint(x, y - faceMap.eyeShift)), 1.12, 0.04) : 0

const fullFace = (blush: string, shadow: string, lips: string, shape = bittenLips): Makeup => [
  [blush, cheeks],
  [blush, nose],
  [shadow, lids],
  ['#7A3A3A', eyeRims],
  [lips, shape],
  ['#7A2630', mouth],
]

export const bareFace = fullFace('#E07A78', '#CF8A78', '#D4545E')

/** By the id of their part. The first area is the one that a tint is painted through. */
export const makeups: Record<string, Makeup> = {
  'makeup-peach': fullFace('#EE5F6C', '#D9645C', '#DC2F48'),
  'makeup-plum': [...fullFace('#DC6672', '#C23F55', '#B01226', fullLips), ['#B01226', foreheadFlower]],
  'makeup-mist': [
    ['#8A5FB0', lids],
    ...fullFace('#D9749A', '#9A70B8', '#C23F70').filter(([, area]) => area !== lids),
    ['#4A2A26', mole],
  ],
  'makeup-custom': bareFace,
  'blush-round': [
    ['#EE5F6C', cheeks],
    ['#E07A78', nose],
  ],
  'blush-tipsy': [['#E8604A', tipsy]],
  'lips-bitten': [
    ['#DC2F48', bittenLips],
    ['#7A2630', mouth],
  ],
  'lips-full': [
    ['#B01226', fullLips],
    ['#7A2630', mouth],
  ],
  'shadow-soft': [
    ['#C86A58', lids],
    ['#7A3A3A', eyeRims],
  ],
  'lens-ring': [['#2F9C9A', (x, y) => lens(Math.sign(x))(x, y)]],
  'mark-freckles': [['#8A4A30', freckles]],
  'mark-mole': [['#4A2A26', mole]],
  'mark-flower': [['#B01226', foreheadFlower]],
}

/** The makeup picture; without `ground` it is transparent where no colour lies. */
export const paintMakeup =
  (makeup: Makeup, ground?: string): Paint =>
  (u, v) => {
    const [x, y] = [(u - 0.5) * faceMap.size, (0.5 - v) * faceMap.size]
    return layer([ground ?? '', ground ? 1 : 0], ...makeup.map(([color, area]): Coat => [color, area(x, y)]))
  }

/** What lies under a part's tint: its other areas, and a trace of the tinted one. */
export const underTint = ([[color, area], ...others]: Makeup): Makeup => [
  [color, faint(area, 0.2)],
  ...others,
]

/** `side` limits the mask to the doll's left (1) or right (-1). */
export const paintMask = ([[, area]]: Makeup, side = 0) =>
  paintMakeup([['#FFFFFF', (x, y) => (x * side < 0 ? 0 : area(x, y))]], '#000000')

const outline = (distance: number) => below(Math.abs(distance - 1), 0.015, 0.015)

/** Shows a painter where the eyes, the nose, the lips and the eyeballs lie. */
export const template = paintMakeup(
  [
    ['#D8C8BE', fullLips],
    ['#D8C8BE', nose],
    ['#8A7468', mouth],
    ['#8A7468', (x, y) => outline(eyeDistance(x, y)) + outline(eyeDistance(x, y - faceMap.eyeShift))],
    ['#D8C8BE', (_, y) => below(Math.abs(y - faceMap.forehead), 0.01, 0.01)],
  ],
  '#FFFFFF',
)
