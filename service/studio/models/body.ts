/*
 * Holds the measurements of the doll and builds its bare body. The joint positions feed both the
 * skeleton and the balls and hands of `body`, while the rings of the limbs are separate numbers
 * that must be changed along with them. Limbs are measured at positive x, the side called L, and
 * their shapes go through `pair`. The clothes widen several of these rings, so a change of the
 * body also changes their fit.
 */
import { ball, loft, pair, type Piece, place, type Point, type Ring, spread, tube } from './shapes'

const [shoulder, elbow, wrist] = [
  [2.85, 26, 0],
  [4.45, 21.5, -0.1],
  [6.15, 17.7, 0.7],
]
const [hip, knee, ankle] = [
  [1.45, 16.7, 0],
  [1.45, 9.4, 0.1],
  [1.45, 1.7, -0.1],
]

export interface Bone {
  name: string
  /**
   * Measured from the doll's origin, not from the parent bone; `toGlb` works out the difference.
   */
  at: Point
  children?: Bone[]
}

/**
 * Each call uses up one name and one point and hands the rest to its child, so both lists need the
 * same length. The three arm names become `shoulder.L`, `elbow.L` and `wrist.L`, one inside the
 * other; for R the x is negated.
 */
const limb = (side: string, names: string[], [first, ...rest]: Point[]): Bone => ({
  name: `${names[0]}.${side}`,
  at: [side === 'L' ? first[0] : -first[0], first[1], first[2]],
  children: rest.length ? [limb(side, names.slice(1), rest)] : [],
})

const arms = ['L', 'R'].map(side => limb(side, ['shoulder', 'elbow', 'wrist'], [shoulder, elbow, wrist]))
const legs = ['L', 'R'].map(side => limb(side, ['hip', 'knee', 'ankle'], [hip, knee, ankle]))

/** One bone for each ball joint; all parts share it. */
export const skeleton: Bone = {
  name: 'pelvis',
  at: [0, 18.5, 0],
  children: [
    { name: 'chest', at: [0, 22.5, 0], children: [{ name: 'head', at: [0, 29.5, 0] }, ...arms] },
    ...legs,
  ],
}

/** From the neck to the waist. */
export const chest: Ring[] = [
  [0, 27.5, -0.1, 0.95, 0.95],
  [0, 26.9, -0.1, 1.9, 1.25],
  [0, 25.9, 0, 2.5, 1.6],
  [0, 24.4, 0.1, 2.4, 1.85],
  [0, 22.6, 0.1, 2.15, 1.7],
  [0, 21.2, 0.1, 2.05, 1.6],
]

/**
 * Ends at y 10.1 while `shin` begins at 8.85, which leaves the ball of the knee at 9.4 visible
 * between them.
 */
export const thigh: Ring[] = [
  [1.5, 16.6, 0, 1.42, 1.5],
  [1.5, 14.6, 0.05, 1.38, 1.45],
  [1.47, 12, 0.1, 1.15, 1.2],
  [1.45, 10.1, 0.1, 0.98, 1.02],
]

export const shin: Ring[] = [
  [1.45, 8.85, 0.05, 0.94, 0.98],
  [1.48, 6.9, -0.1, 1.05, 1.12],
  [1.46, 4.3, -0.1, 0.8, 0.84],
  [1.45, 2.05, -0.1, 0.61, 0.65],
]

export const foot: Ring[] = [
  [1.45, 1.6, -0.05, 0.56, 0.62],
  [1.47, 1.05, 0.25, 0.66, 1.05],
  [1.5, 0.55, 0.62, 0.8, 1.55],
  [1.5, 0.1, 0.65, 0.78, 1.55],
]

export const upperArm: Ring[] = [
  [3, 25.7, 0, 0.84, 0.84],
  [3.62, 23.9, -0.05, 0.8, 0.78],
  [4.3, 21.95, -0.1, 0.68, 0.66],
]

export const forearm: Ring[] = [
  [4.63, 21.1, -0.02, 0.68, 0.65],
  [5.25, 19.8, 0.25, 0.69, 0.64],
  [6.03, 18, 0.64, 0.48, 0.46],
]

/** Rounds both ends off, so that a groove shows at each joint. */
function segment(rings: Ring[]) {
  // The second ring has no size and closes the end. The top of the thigh, 1.42 wide at y 16.6,
  // narrows to 1.32 at 16.68 and then to nothing.
  const end = ([x, y, z, width, depth]: Ring, rise: number): Ring[] => [
    [x, y + rise, z, width * 0.93, depth * 0.93],
    [x, y + rise, z, 0, 0],
  ]
  const cap = (ring: Ring, rise: number) => loft([ring, ...end(ring, rise)])
  return [cap(rings[0], 0.08), loft(rings), cap(rings.at(-1)!, -0.08)]
}

function hand() {
  // The growing factors of x fan the fingers out towards their tips, and the last radius of 0
  // closes each tip. The second finger, with a length of 1.2, ends at y -2.42.
  const fingers = spread(4, -0.42, 0.42, (x, index) => {
    const length = [1.05, 1.2, 1.12, 0.9][index]
    return tube([
      [x * 0.9, -1, 0, 0.17],
      [x * 1.2, -1.2 - length * 0.45, -0.03, 0.155],
      [x * 1.4, -1.1 - length, -0.2, 0.13],
      [x * 1.42, -1.22 - length, -0.25, 0],
    ])
  })
  const thumb = tube([
    [-0.2, -0.5, -0.05, 0.25],
    [-0.68, -0.9, -0.18, 0.18],
    [-0.92, -1.35, -0.3, 0.14],
    [-0.96, -1.47, -0.33, 0],
  ])
  const shapes = [ball([0, -0.85, 0], 0.6, 0.72, 0.3), thumb, ...fingers]
  // The hand is modelled with the wrist at the origin and the fingers down, then tilted and moved
  // to its joint. `rotateY` changes the geometry itself and returns it.
  return place(
    shapes.map(shape => shape.rotateY(0.6)),
    wrist,
    { roll: 0.55, pitch: -0.15 },
  )
}

export function body(color: string): Piece[] {
  const pelvis: Ring[] = [
    [0, 22.9, 0.1, 1.85, 1.45],
    [0, 21, 0.1, 2.02, 1.6],
    [0, 19, 0.05, 2.5, 1.85],
    [0, 17.4, -0.05, 2.65, 1.85],
    [0, 16.1, 0, 1.3, 1.2],
    [0, 15.6, 0, 0, 0],
  ]
  const neck = loft([
    [0, 29.8, 0, 1, 1],
    [0, 28.2, -0.05, 0.92, 0.92],
    [0, 26.9, -0.1, 1.15, 1.08],
  ])
  const limbs = pair(
    ...[upperArm, forearm, thigh, shin, foot].flatMap(segment),
    ball(shoulder, 0.88),
    ball(elbow, 0.64),
    ball(wrist, 0.45),
    ball(hip, 1.4),
    ball(knee, 0.95),
    ball(ankle, 0.58),
    ...hand(),
  )
  // The last ring of `chest` is for the clothes. Without it the chest ends at y 22.6, just inside
  // the pelvis, which starts at 22.9.
  return [
    {
      name: 'body',
      color,
      reflectance: 1,
      shapes: [neck, ...segment(chest.slice(0, -1)), loft(pelvis), ...limbs],
    },
  ]
}
