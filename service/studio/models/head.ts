/**
 * The heads and what lies on the face. Here x and y count from the middle of the head.
 *
 * Eyes and lashes are parts of their own and fit both heads: the sleeping head's lids cover the open eyes, and the
 * open head's lower lids cover the closed lashes.
 */
import { below, dot, layer, type Paint, spot } from './paint'
import { ball, lerp, pair, type Piece, type Point, type Shape, spline, spread, surface, turn } from './shapes'

export const headHeight = 33.2
export const eye = { x: 2.02, y: -1.2, width: 1.12, top: 0.98, bottom: 0.74 }
const mouthY = -3.22
export const noseY = -2.3
const socketDepth = 0.2
const flatness = 2.4

/** All makeup is one front view of the face, ten units wide; the eyeballs have their place above the forehead. */
export const faceMap = { size: 10, forehead: 2.1, eyeShift: 4.8 }
const toUv = (x: number, y: number) => [0.5 + x / faceMap.size, 0.5 - y / faceMap.size]

/** The level cut through the head at a height from -5 to 5. */
function cut(y: number) {
  const s = Math.min(1, Math.abs(y) / 5)
  const round = Math.sqrt(1 - s * s)
  if (y >= 0) return { middle: 0, width: 4.6 * round, front: 4.4 * round, back: 4.8 * round }
  const middle = 2.4 * s ** 2.2
  return {
    middle,
    width: 4.6 * (1 - s ** 2.7) ** 0.62,
    front: (4.4 - middle) * Math.sqrt(1 - s ** 5),
    back: (4.8 + middle) * round ** 1.3,
  }
}

/** The depth of the face without any features. */
function plainDepth(x: number, y: number) {
  const { middle, width, front } = cut(y)
  return middle + front * Math.max(0, 1 - Math.abs(x / (width || 1)) ** flatness) ** (1 / flatness)
}

const eyeTilt = 0.05

/** 0 in the middle of the nearer eye and 1 on its outline. */
export function eyeDistance(x: number, y: number) {
  const across = Math.abs(x) - eye.x
  const up = y - eye.y - eyeTilt * across
  return Math.sqrt((across / eye.width) ** 2 + (up / (up > 0 ? eye.top : eye.bottom)) ** 2)
}

/** A point of the doll's left eye; the angle runs from the outer corner over the top. */
function eyePoint(angle: number, distance = 1) {
  const across = eye.width * distance * Math.cos(angle)
  const up = Math.sin(angle) * distance
  return [eye.x + across, eye.y + eyeTilt * across + up * (up > 0 ? eye.top : eye.bottom)]
}

/** The line between the lips, with a slight smile. */
export const lipLine = (x: number) => mouthY + 0.3 * x * x - 0.025 * spot(x, 0, 0.12)

function relief(x: number, y: number, asleep: boolean) {
  const distance = eyeDistance(x, y)
  const isLow = below(y, eye.y - 0.36, 0.14 + 2 * Math.max(0, distance - 1.35))
  const lid = below(distance, 1.06, 0.05)
  const socket = below(distance, 1.75, 0.4)
  const hollow = asleep ? isLow * (1 - lid) * socket * 0.75 : lerp(socket, below(distance, 1.04, 0.12), isLow)
  const lip = y - lipLine(x)
  return (
    -socketDepth * hollow +
    0.26 * spot(x, y - noseY, 0.3, 0.26) +
    0.09 * spot(x, y - noseY - 0.45, 0.3, 0.6) +
    0.16 * spot(Math.abs(x) - 2.1, y + 2.9, 1.1, 0.8) +
    0.1 * spot(x, lip - 0.12, 0.45, 0.14) +
    0.12 * spot(x, lip + 0.17, 0.38, 0.15) -
    0.08 * spot(x, lip, 0.6, 0.05)
  )
}

function skull(asleep: boolean): Shape {
  // Most columns and rows go to the face.
  const latitudeAt = spline([[1.571], [0.6], [0.1], [-0.12], [-0.3], [-0.46], [-0.64], [-0.88], [-1.571]])
  return surface(150, 136, (u, v) => {
    const y = 5 * Math.sin(latitudeAt(v)[0])
    const side = 2 * u - 1
    const angle = Math.PI * (0.36 * side + 0.64 * side ** 5)
    const { middle, width, back } = cut(y)
    const x = width * Math.sin(angle)
    const isFace = Math.cos(angle) > 0
    const z = isFace
      ? plainDepth(x, y) + relief(x, y, asleep) * below(-Math.cos(angle), -0.2, 0.2)
      : middle + back * Math.cos(angle)
    return [
      x,
      headHeight + y,
      z,
      ...toUv(isFace ? x : Math.sign(side) * width, Math.min(y, faceMap.forehead)),
    ]
  })
}

function ear(): Shape {
  const shape = ball([0, 0, 0], 0.3, 0.85, 0.62)
    .rotateY(-0.5)
    .rotateZ(-0.2)
    .translate(4.55, headHeight - 1.5, 0.2)
  shape.attributes.uv.array.fill(0.01)
  return shape
}

const onFace = ([x, y]: Point, lift: number) => [x, headHeight + y, plainDepth(x, y) + lift]

/** The opening of one eye, with the UV coordinates of the makeup picture or of `uvOf`. */
const eyePatch = (
  side: number,
  lift: number,
  uvOf = (x: number, y: number) => toUv(x, y + faceMap.eyeShift),
) =>
  surface(40, 8, (u, v) => {
    const [x, y] = eyePoint(u * turn, v * 1.03)
    return [...onFace([side * x, y], lift - socketDepth), ...uvOf(side * x, y)]
  })

export const head = (asleep: boolean, face: Paint, eyeballs?: Paint): Piece[] => [
  { name: 'face', color: '#FFFFFF', reflectance: 1, paint: face, shapes: [skull(asleep), ...pair(ear())] },
  {
    name: 'eyeball',
    color: '#FFFFFF',
    reflectance: 1,
    paint: eyeballs,
    shapes: [eyePatch(1, 0.04), eyePatch(-1, 0.04)],
  },
]

/** Where the iris is, from the middle of the nearer eye. It is 1 at its rim. */
export const irisPoint = (x: number, y: number) => [
  (x - Math.sign(x) * (eye.x - 0.05)) / 0.83,
  (y - eye.y - 0.17) / 0.93,
]

/** Glass eyes. Their lower half lets the eyeball show, and with it a tinted lens. */
export function glassEyes(dark: string, light: string, { star = false } = {}): Piece[] {
  const paint: Paint = (u, v) => {
    const [x, y] = [(u - 0.5) * 4, (0.5 - v) * 4]
    const radius = Math.sqrt(x * x + y * y)
    const iris = below(radius, 1, 0.025)
    const fibres = 0.5 + 0.5 * Math.sin(Math.atan2(y, x) * 26)
    const sparkle = star ? below(Math.sqrt(Math.abs(x)) + Math.sqrt(Math.abs(y + 0.02)), 0.6, 0.04) : 0
    return layer(
      ['#5A4048', 0.55 * below(-y, -0.8, 0.55)],
      [light, iris * (0.66 + 0.1 * fibres)],
      [dark, iris * below(-y, 0.05, 0.65)],
      [dark, iris * below(-radius, -0.88, 0.1)],
      ['#170D12', 0.92 * below(radius, 0.44, 0.05)],
      ['#170D12', 0.6 * iris * below(-y, -0.65, 0.35)],
      ['#FFE9B8', sparkle],
      ['#FFFFFF', dot(x + 0.38, y - 0.38, 0.21)],
      ['#FFFFFF', 0.85 * dot(x - 0.42, y + 0.42, 0.09)],
    )
  }
  const uvOf = (x: number, y: number) =>
    irisPoint(x, y).map((value, axis) => 0.5 + (axis ? -value : value) / 4)
  const shapes = [eyePatch(1, 0.08, uvOf), eyePatch(-1, 0.08, uvOf)]
  return [{ name: 'glass', color: '#FFFFFF', paint, translucent: true, roughness: 0.9, shapes }]
}

/** A brush stroke on the face, through points whose third number is half its width. */
function stroke(points: Point[], lift: number): Shape {
  const pointAt = spline(points)
  return surface(2, points.length * 5, (u, v) => {
    const [x, y, width] = pointAt(v)
    const [nextX, nextY] = pointAt(v + 0.001)
    const reach = ((2 * u - 1) * width) / Math.hypot(nextX - x, nextY - y)
    return onFace([x - (nextY - y) * reach, y + (nextX - x) * reach], lift)
  })
}

export function lashes({ count, length }: { count: number; length: number }): Piece[] {
  const at = (angle: number, distance: number, width: number) => [...eyePoint(angle, distance), width]
  const open = [
    [
      at(2.95, 1.02, 0.005),
      at(2.4, 1.02, 0.07),
      at(1.7, 1.03, 0.11),
      at(1, 1.04, 0.13),
      at(0.4, 1.05, 0.13),
      at(-0.25, 1.03, 0.005),
    ],
    [at(2.3, 1.27, 0.002), at(1.7, 1.3, 0.016), at(1.1, 1.3, 0.002)],
    ...spread(count, 0.35, 0.1 + count * 0.24, (angle, index) => [
      at(angle + 0.2, 1.03, 0.09),
      at(angle, 1.14, 0.06),
      at(angle - 0.05, 1.14 + length * (1 - index * 0.1), 0.003),
    ]),
  ]
  const closed = [
    [
      at(-2.55, 1.36, 0.004),
      at(-2.1, 1.23, 0.05),
      at(-1.57, 1.2, 0.07),
      at(-1.05, 1.23, 0.07),
      at(-0.58, 1.42, 0.004),
    ],
    ...spread(count + 1, -0.85, -0.85 - count * 0.22, angle => [
      at(angle - 0.08, 1.24, 0.05),
      at(angle, 1.4, 0.03),
      at(angle + 0.1, 1.4 + length * 0.7, 0.003),
    ]),
  ]
  const shapes = pair(
    ...open.map(points => stroke(points, 0.13 - socketDepth)),
    ...closed.map(points => stroke(points, -0.05)),
  )
  return [{ name: 'lashes', color: '#3A2226', roughness: 1, shapes }]
}

/** `heights` are those of the inner end, the middle and the outer end. */
export function brows([inner, middle, outer]: number[], width: number): Piece[] {
  const points = [
    [1.15, inner - 0.02, 0.01],
    [1.4, lerp(inner, middle, 0.4), width],
    [2.15, middle, width * 0.85],
    [3, outer, 0.005],
  ]
  return [{ name: 'brows', color: '#6B4636', roughness: 1, shapes: pair(stroke(points, 0.03)) }]
}
