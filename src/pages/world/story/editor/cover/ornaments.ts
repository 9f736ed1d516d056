/*
 * The drawing kit of the cover families. Small builders turn positions and colours into shape data
 * and paint nothing themselves. Larger ornaments such as leaves, sprigs, flowers and bows are made
 * of the smaller ones, described around their own origin and then moved into place as a group.
 */
import { box, type Fill, type Point, type Shape } from '@/utils/drawing'
import { withAlpha } from '@/utils/format/color'
import { coverCanvasSize } from './templates'

export const { width, height } = coverCanvasSize
export const centerX = width / 2
export const white = '#ffffff'

/**
 * Calls `make` in index order, which callers with a shared random sequence depend on.
 */
export const times = <Item>(count: number, make: (index: number) => Item): Item[] =>
  Array.from({ length: count }, (_, index) => make(index))

/** From `start` up to, but without, `end`. */
export const steps = (start: number, end: number, step: number): number[] =>
  times(Math.ceil((end - start) / step), index => start + index * step)

export const line = (from: Point, to: Point, stroke: string, lineWidth = 0.6): Shape => ({
  kind: 'line',
  from,
  to,
  stroke,
  lineWidth,
})

/** A horizontal line. */
export const rule = (left: number, right: number, y: number, stroke: string, lineWidth?: number): Shape =>
  line([left, y], [right, y], stroke, lineWidth)

export const curve = (path: string, stroke: string, lineWidth = 0.6): Shape => ({
  kind: 'path',
  path,
  stroke,
  lineWidth,
})

export const dot = (center: Point, radius: number, fill: string): Shape => ({
  kind: 'circle',
  center,
  radius,
  fill,
})

/**
 * Here `width` and `height` are the parameters, which hide the canvas size of the same names.
 */
export const rectangle = (x: number, y: number, width: number, height: number, fill: Fill): Shape => ({
  kind: 'box',
  box: box(x, y, width, height),
  fill,
})

/**
 * Sits `inset` away from all four edges, so its size shrinks by twice that: 19 leaves 267 by 450
 * on a 305 by 488 canvas.
 */
export const insetFrame = (inset: number, stroke: string): Shape => ({
  kind: 'box',
  box: box(inset, inset, width - 2 * inset, height - 2 * inset),
  stroke,
  lineWidth: 0.6,
})

/**
 * The coordinates in `shapes` are relative to `at`, which is also the point they turn around.
 */
export const placed = (at: Point, angle: number, shapes: Shape[]): Shape => ({
  kind: 'group',
  at,
  angle,
  shapes,
})

/**
 * As y grows downwards, a positive angle turns clockwise from the right: from (10, 20), a quarter
 * turn and distance 5 give (10, 25).
 */
export const polar = ([x, y]: Point, angle: number, distance: number): Point => [
  x + Math.cos(angle) * distance,
  y + Math.sin(angle) * distance,
]

/** Path data of straight lines through the points. */
export const through = (points: Point[]): string => `M${points.join(' L')}`

/**
 * Fades to the same colour at alpha 0, passing 0.55 of the alpha at 0.55 of the radius.
 */
export const glow = (center: Point, radius: number, color: string, alpha: number): Shape => ({
  kind: 'glow',
  center,
  radius,
  stops: [
    [0, withAlpha(color, alpha)],
    [0.55, withAlpha(color, 0.55 * alpha)],
    [1, withAlpha(color, 0)],
  ],
})

/** Points upwards from `at` before it is turned. */
export function leaf(at: Point, size: number, angle: number, color: string, outline = false): Shape {
  // The numbers are x, y pairs of two cubic curves, one up the left side and one back down the
  // right. For size 10 the tip is at (0, -15).
  const path = `M0,0 C${[-0.7, -0.5, -0.3, -1.2, 0, -1.5, 0.8, -1, 0.6, -0.3, 0, 0].map(n => n * size).join()}`
  const midrib = line([0, 0], [0, -1.3 * size], withAlpha(white, 0.32), 0.4)
  return placed(at, angle, outline ? [curve(path, color)] : [{ kind: 'path', path, fill: color }, midrib])
}

/** Grows upwards from `at` before it is turned. */
export function sprig(at: Point, length: number, angle: number, color: string, outline = false): Shape {
  const stem = curve(`M0,0 C-10,${-0.4 * length} 12,${-0.7 * length} 0,${-length}`, color, 0.7)
  // Six pairs of leaves, at sevenths of the stem. They get smaller towards the top: the left ones
  // shrink from 12.4 to 7.9.
  const leaves = steps(1, 7, 1).flatMap(pair => {
    // The sine shifts the pairs sideways by up to 3.
    const [x, y] = [3 * Math.sin(pair), (-length * pair) / 7]
    return [
      leaf([x, y], 7 + 0.9 * (7 - pair), -0.9, color, outline),
      leaf([x, y - 5], 7 + 0.8 * (7 - pair), 0.9, color, outline),
    ]
  })
  return placed(at, angle, [stem, ...leaves])
}

/**
 * Petals are circles whose centres lie at 0.55 of the radius. With their own 0.43 they reach 0.98
 * of it, so `radius` is close to the flower's outer size.
 */
export const flower = (at: Point, radius: number, petals: number, petal: string, center: string): Shape =>
  placed(at, 0, [
    ...times(petals, index =>
      dot(polar([0, 0], (index * 2 * Math.PI) / petals, 0.55 * radius), 0.43 * radius, petal),
    ),
    dot([0, 0], 0.25 * radius, center),
  ])

const bowLoops = ['M0,0 C-55,-36 -45,18 0,0', 'M0,0 C55,-36 45,18 0,0']
const bowTails = [
  'M-2,1 C-12,22 -8,37 -30,47',
  'M2,1 C22,23 8,29 26,47',
  'M-1,3 C-5,21 -3,37 -26,49',
  'M3,3 C26,21 14,31 30,47',
]

/**
 * The knot is the origin, so `scale` resizes the bow without moving it from `at`.
 */
export const bow = (at: Point, scale: number, color: string): Shape => ({
  kind: 'group',
  at,
  scale: [scale, scale],
  shapes: [
    ...bowLoops.map((path): Shape => ({ kind: 'path', path, fill: withAlpha(color, 0.13), stroke: color })),
    ...bowTails.map(path => curve(path, color, 1)),
    dot([0, 0], 2.2, color),
  ],
})

/**
 * Even corners lie at the full radius and odd ones at 0.23 of it, which gives four points. For
 * radius 5 the inner corners are 1.15 from the centre.
 */
export const star = (at: Point, radius: number, fill: string): Shape => ({
  kind: 'path',
  path: through(times(8, corner => polar(at, (corner * Math.PI) / 4, corner % 2 ? 0.23 * radius : radius))),
  fill,
})
