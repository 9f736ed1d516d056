/** Wigs and what is worn on them. Here heights count from the middle of the head. */
import { headHeight } from './head'
import {
  ball,
  blossom,
  bow,
  hoop,
  lerp,
  loft,
  pair,
  type Piece,
  place,
  type Point,
  type Shape,
  smoothstep,
  spline,
  spread,
  surface,
  tube,
  turn,
} from './shapes'

/** Radius and height of the hair, from the crown to the temples; a cut continues it downwards. */
const crown = [
  [0, 5.45],
  [2, 5.1],
  [3.75, 3.9],
  [4.85, 2.1],
]
/**
 * A cut joins the last crown row, radius 4.85 at height 2.1, so its rows must go on downwards from
 * there.
 */
const bob = [
  [5.3, 0],
  [5.45, -2],
  [5.2, -3.8],
  [4.1, -5.1],
]
const tied = [
  [5.1, 0],
  [4.85, -1.7],
  [4, -3.2],
  [2.6, -4.4],
  [1.1, -4.9],
]
const long = [
  [5.25, 0],
  [5.3, -2.5],
  [5.2, -5],
  [5.3, -7.5],
  [5.6, -10],
  [5.7, -12.5],
  [5.2, -15],
]

/** A fixed, irregular number from -1 to 1. */
const jitter = (seed: number) => Math.sin(seed * 12.9898) * Math.cos(seed * 4.1)

interface Lock {
  /** From the front. */
  angle: number
  /** Half of the angle that it covers. */
  width: number
  /** The share of the outline that it follows. */
  length?: number
  /** The angle by which its tip turns aside. */
  sweep?: number
  /**
   * How far it stands off the outline. Neighbours overlap, and different lifts keep their surfaces
   * apart.
   */
  lift?: number
  wave?: number
  /** The higher, the later it narrows. */
  blunt?: number
}

/**
 * Bends a closed tube along the outline: `v` runs from crown to tip and `u` around the
 * cross-section, where the cosine gives the width and the sine the thickness. Locks start in one
 * point, because radius and swell are 0 there, and close at the tip, where the taper is 0.
 */
function lock(
  cut: number[][],
  { angle, width, length = 1, sweep = 0, lift = 0, wave = 0, blunt = 6 }: Lock,
): Shape {
  const outlineAt = spline([...crown, ...cut])
  return surface(8, 14 + cut.length * 4, (u, v) => {
    const along = 1 - (1 - v) ** 1.4
    // The share counts rows, not distance. A fringe lock has six rows, so 0.84 lands at 4.2, a
    // fifth of the way from height 0.9 to -0.3. Adding a row to a cut moves the ends of its
    // shorter locks.
    const [radius, y] = outlineAt(along * length)
    const taper = 1 - along ** blunt
    const hanging = smoothstep(-y, 2, 8)
    const ripple = wave * hanging * Math.sin(y * 1.15 + angle * 1.5)
    const around = angle + sweep * along ** 3 + width * taper * Math.cos(u * turn) + ripple * 0.07
    const swell = (lift + 0.17 * taper * Math.sin(u * turn)) * smoothstep(along, 0, 0.15)
    const out = radius + swell + ripple * 0.4
    // The test below takes the lock's own `angle`, not `around`, so that a lock moves back as a
    // whole. The side locks at 1.2 have a cosine of 0.36 and stay in front; back hair starts at
    // 1.3, with 0.27.
    const z = out * Math.cos(around) * 1.02
    // Long hair falls behind the shoulders.
    const depth = Math.cos(angle) < 0.35 ? lerp(z, z * 0.42 - 2.9, hanging) : z
    // Near the crown the outline is almost level, so the swell must also go upwards to give the
    // lock thickness.
    return [out * Math.sin(around), headHeight + y + swell * Math.max(0, y / 5), depth]
  })
}

/** Hides the scalp between the locks. */
const cap = () =>
  surface(40, 14, (u, v) => {
    // The cap reaches 1.05 radians down in front, ending 2.6 above the middle of the head, and
    // 2.15 behind, ending 2.9 below it.
    const down = v * lerp(1.05, 2.15, smoothstep(-Math.cos(u * turn), -0.6, 0.1))
    const ring = Math.sin(down)
    return [
      4.85 * ring * Math.sin(u * turn),
      headHeight + 5.28 * Math.cos(down),
      5 * ring * Math.cos(u * turn),
    ]
  })

const brow = [
  [5.05, 0.9],
  [4.85, -0.3],
]

/**
 * Locks 0.25 radians wide stand 0.17 apart, so they overlap; the squared angle makes the outer
 * ones longer.
 */
const fringe = () =>
  spread(11, -0.85, 0.85, (angle, index) =>
    lock(brow, {
      angle,
      width: 0.125,
      length: 0.84 + 0.16 * angle ** 2 + 0.025 * jitter(index),
      sweep: -0.08 * angle,
      lift: 0.06 * (index % 2),
      blunt: 11,
    }),
  )

/**
 * The sweep carries the tips away from the parting, and the lift falls from 0.16 to 0, so that
 * inner locks lie over outer ones. The first lock reaches past the middle and overlaps its mirror
 * image.
 */
const partedFringe = () =>
  pair(
    ...spread(6, 0.03, 0.8, (angle, index) =>
      lock(
        [
          [5.05, 0.6],
          [4.9, -1.2],
        ],
        {
          angle,
          width: 0.17,
          length: 0.82 + 0.035 * index,
          sweep: 0.42 - 0.02 * index,
          lift: 0.16 - 0.032 * index,
        },
      ),
    ),
  )

function sideLocks(length: number) {
  const cut = [
    [5.1, 0],
    [5, -1.8],
    [4.65, -3.6],
    [3.9, -5.4],
  ]
  return pair(
    lock(cut, { angle: 1.02, width: 0.14, length, sweep: -0.08, lift: 0.1 }),
    lock(cut, { angle: 1.2, width: 0.16, length: length * 0.95, sweep: -0.1, lift: 0.04 }),
  )
}

const backHair = (cut: number[][], more: Partial<Lock> = {}) =>
  spread(25, 1.3, turn - 1.3, (angle, index) =>
    lock(cut, {
      angle,
      width: 0.15,
      length: 0.97 + 0.03 * jitter(index),
      lift: 0.09 * (index % 2),
      blunt: 12,
      ...more,
    }),
  )

/** Locks that wind around a path whose fourth number is its radius. */
function bunch(path: Point[], twist: number): Shape[] {
  const pathAt = spline(path)
  // Stopping at 7/8 of a turn keeps the eighth strand from lying on the first.
  return spread(8, 0, (7 / 8) * turn, (angle, index) =>
    tube(
      spread(12, 0, 0.93 + 0.07 * jitter(index), (along, step) => {
        const [x, y, z, radius] = pathAt(along)
        const around = angle + twist * along
        return [
          x + 0.6 * radius * Math.cos(around),
          headHeight + y,
          z + 0.6 * radius * Math.sin(around),
          step === 11 ? 0 : radius * 0.52,
        ]
      }),
      { steps: 3 },
    ),
  )
}

function braid(path: Point[]): Shape[] {
  const pathAt = spline(path)
  return [0, 1, 2].map(strand =>
    tube(
      spread(30, 0, 1, along => {
        const [x, y, z, radius] = pathAt(along)
        // The strands run a third of a turn apart on a flat figure of eight. Where two meet
        // sideways, for example at 30 and 150 degrees, the doubled phase puts one in front and the
        // other behind, so they cross without merging.
        const phase = (along * 3.2 + strand / 3) * turn
        return [
          x + 0.62 * radius * Math.sin(phase),
          headHeight + y,
          z + 0.36 * radius * Math.sin(2 * phase),
          radius * 0.6,
        ]
      }),
      { steps: 2 },
    ),
  )
}

const cowlick = () =>
  tube([
    [0, 5.2, 0.8, 0.14],
    [0.15, 6.3, 1, 0.17],
    [0.9, 6.85, 1.1, 0.13],
    [1.55, 6.45, 1.1, 0],
  ]).translate(0, headHeight, 0)

function bun() {
  // The coil climbs a dome in three and a half turns, thinning to nothing at the top; the ball
  // fills its inside.
  const coil = tube(
    spread(34, 0, 1, along => [
      1.35 * Math.cos(along * 1.5) * Math.cos(along * 22),
      1.35 * Math.cos(along * 1.5) * Math.sin(along * 22),
      1.7 * Math.sin(along * 1.5) - 0.2,
      0.5 * (1 - along ** 12),
    ]),
    { steps: 2 },
  )
  return place([coil, ball([0, 0, 0.2], 1.45)], [3.65, headHeight + 4.1, -0.5], { pitch: -0.85, yaw: 1.5 })
}

const hair = (...shapes: Shape[][]): Piece[] => [
  { name: 'hair', color: '#6B4030', reflectance: 1, shapes: [cap(), ...shapes.flat()] },
]

/**
 * `bunch` and `braid` add `headHeight` themselves, but `hoop` takes its ring as it is, so the hoop
 * on the braids adds it here.
 */
export const wigs: Record<string, () => Piece[]> = {
  'wig-bob': () => hair(fringe(), sideLocks(0.95), backHair(bob), [cowlick()]),
  'wig-waves': () => hair(partedFringe(), sideLocks(1), backHair(long, { wave: 1 })),
  'wig-twintails': () =>
    hair(
      fringe(),
      sideLocks(0.9),
      backHair(tied),
      pair(
        ...bunch(
          [
            [3.9, 3, -1.2, 0.5],
            [5.7, 3.3, -1.4, 0.9],
            [6.9, 0.5, -1.5, 1.55],
            [7, -3.5, -1.5, 1.6],
            [6.5, -7, -1.4, 1.2],
            [7.3, -10.5, -1.2, 0.4],
          ],
          4,
        ),
      ),
    ),
  'wig-braids': () =>
    hair(
      fringe(),
      sideLocks(0.82),
      backHair(tied),
      pair(
        ...braid([
          [4.1, -1.5, -1, 1.15],
          [4.1, -4.3, 0.6, 1.05],
          [3.3, -6.8, 2.2, 0.9],
          [2.9, -9.8, 2.8, 0.55],
        ]),
        ...bunch(
          [
            [2.9, -9.6, 2.8, 0.35],
            [2.9, -10.6, 2.9, 0.7],
            [3.1, -12.2, 3, 0.2],
          ],
          1,
        ),
        hoop([2.9, headHeight - 9.8, 2.8, 0.48, 0.48], 0.16),
      ),
    ),
  'wig-buns': () => hair(partedFringe(), sideLocks(1), backHair(tied), pair(...bun())),
}

const onHead = (x: number, y: number, z: number) => [x, headHeight + y, z]
const band = () =>
  tube(
    spread(13, -1.7, 1.7, angle => {
      // Draws the ends up to 0.6 inwards, so that the band runs into the hair instead of stopping
      // on it.
      const sunk = smoothstep(Math.abs(angle), 1.2, 1.7) * 0.6
      return [...onHead((5.35 - sunk) * Math.sin(angle), 5.55 * Math.cos(angle), 0.9), 0.26]
    }),
    { flat: 1.3 },
  )

/**
 * `width` scales the thickness but not the path, so the lining follows the plush ear. At the
 * widest point the plush reaches 0.9 + 0.35 = 1.25 forward and the lining 1.12 + 0.21 = 1.33,
 * which leaves it showing.
 */
function rabbitEar(width: number, z: number) {
  const points = [
    [1.5, 5.3, 0.35],
    [2, 7, 0.95],
    [2.7, 8.7, 1],
    [3.4, 9.7, 0.55],
    [3.65, 9.95, 0],
  ]
  return pair(
    tube(
      points.map(([x, y, radius]) => [...onHead(x, y, z), radius * width]),
      { flat: 0.35 },
    ),
  )
}

export const accessories: Record<string, () => Piece[]> = {
  'hair-bow': () => [
    {
      name: 'ribbon',
      color: '#A82838',
      shapes: [band(), ...place(bow(0.6), onHead(2.7, 5.2, 1.7), { size: 2.3, roll: -0.5, pitch: -0.25 })],
    },
  ],
  'hair-beret': () => {
    const felt = loft([
      [0, 2.9, 0, 0, 0],
      [0.1, 2.55, 0, 3.1, 3.1],
      [0.4, 1.3, 0, 5.4, 5.3],
      [0.4, 0, 0, 5.6, 5.4],
      [0, -0.7, 0, 4.6, 4.6],
    ])
    const shapes = [felt, hoop([0, -0.7, 0, 4.75, 4.8], 0.25), ball([0, 3.1, 0], 0.22, 0.5)]
    return [
      {
        name: 'felt',
        color: '#EBD3B0',
        roughness: 1,
        shapes: place(shapes, onHead(0.7, 3.35, -0.9), { roll: -0.2, pitch: -0.27 }),
      },
    ]
  },
  'hair-blossoms': () => {
    const spots = [
      [3.75, 3.1, 3, 1.15],
      [4.75, 1.7, 2.7, 0.8],
      [2.5, 4.2, 2.9, 0.72],
      [-4.2, 2.5, 2.9, 0.7],
    ]
    // `place` changes the shapes it is given, so each spot needs new ones from `make`. Sharing the
    // spots keeps every pearl in the middle of its blossom.
    const onSpots = (make: () => Shape[]) =>
      spots.flatMap(([x, y, z, size]) =>
        place(make(), onHead(x, y, z), { size, roll: x, pitch: -0.1 * y, yaw: 0.16 * x }),
      )
    return [
      { name: 'petals', color: '#FFC4CE', shapes: onSpots(blossom) },
      { name: 'pearls', color: '#E8B85A', roughness: 0.3, shapes: onSpots(() => [ball([0, 0, 0.15], 0.2)]) },
    ]
  },
  'hair-rabbit': () => [
    { name: 'plush', color: '#FFF6EE', roughness: 1, shapes: [band(), ...rabbitEar(1, 0.9)] },
    { name: 'lining', color: '#F59AA8', roughness: 1, shapes: rabbitEar(0.6, 1.12) },
  ],
}
