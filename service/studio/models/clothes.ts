/*
 * Builds the doll's garments as pieces in the coordinates of the body, with y up and z to the
 * front. Close-fitting parts widen the body's own rings to clear the skin, and skirts, sleeves and
 * trims are lofted from rings given here. A ring where two shapes meet is often a shared constant,
 * so that bands and frills stay on the edge they cover. The entries of `clothes` are functions, so
 * geometry is built when one is called.
 */
import { chest, foot, forearm, shin, thigh, upperArm } from './body'
import { below, dot, layer, type Paint } from './paint'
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
  type Ring,
  type Shape,
  spline,
  spread,
  surface,
  tube,
  turn,
  widen,
} from './shapes'

const ivory = '#FFF7EC'
const gold = '#D9A648'

const cloth = (name: string, color: string, ...shapes: Shape[]): Piece => ({ name, color, shapes })
/**
 * The white base leaves the colours to the paint, which is multiplied by it.
 */
const printed = (name: string, paint: Paint, ...shapes: Shape[]): Piece => ({
  name,
  color: '#FFFFFF',
  paint,
  shapes,
})
/**
 * The width counts from the middle to either side: `stripe(v, 0.92, 0.018)` covers v from 0.902 to
 * 0.938.
 */
const stripe = (at: number, middle: number, width: number) => below(Math.abs(at - middle), width, 0.004)
/** From -0.5 to 0.5 in each of `count` repeats. */
const repeat = (at: number, count: number) => ((at * count) % 1) - 0.5

/** Folds that deepen towards the hem. */
const gathered = (rings: Ring[], folds: number, depth: number, reach = Math.PI) =>
  loft(rings, {
    reach,
    columns: folds * 8,
    // The columns grow with the folds to give each wave eight: 16 folds make 128 columns. With far
    // fewer the cosine would lose its shape.
    relief: (angle, along) => [depth * along * Math.cos(angle * folds)],
  })

/** A scalloped frill that hangs from a ring. */
function frill([x, y, z, width, depth]: Ring, drop: number, flare: number, waves: number): Shape {
  // A negative drop makes the frill stand up: the -0.5 of the stockings puts its edge 0.5 above
  // the ring.
  const hem: Ring = [x, y - drop, z, width + flare, depth + flare]
  // The slanted length makes the ripples grow with the frill and stays positive for a negative
  // drop. A drop of 1.4 and a flare of 0.9 give 1.66, so the first ripple reaches about 0.27.
  const size = Math.hypot(drop, flare)
  return loft([[x, y, z, width, depth], hem], {
    columns: waves * 6,
    relief: (angle, along) => [
      0.16 * size * along * Math.cos(angle * waves),
      0.1 * size * along * Math.cos(angle * waves),
    ],
  })
}

const bodice = (ease = 0.14) => loft(widen(chest, ease))
const neckband = () => hoop([0, 27.55, -0.08, 1.12, 1.12], 0.2)
/**
 * The lower end of the puff sleeve, shared with the frill and the band that sit on it.
 */
const cuff: Ring = [3.8, 23.5, -0.05, 0.9, 0.88]
const puffSleeve = () =>
  loft(
    [
      [2.7, 27.15, 0, 0, 0],
      [2.95, 26.8, 0, 1, 1],
      [3.35, 25.5, 0, 1.42, 1.38],
      [3.7, 24.2, -0.05, 1.3, 1.28],
      cuff,
    ],
    {
      columns: 60,
      // Ten gathers, like the ten waves of the lace that `lolita` hangs from the cuff, so the
      // ripples of both line up.
      relief: (angle, along) => [0.07 * along * Math.cos(angle * 10)],
    },
  )

/**
 * Starts from a ring without size that closes the shoulder. Each ring along the arm gains 0.05
 * more than the one before, so the fourth is 0.15 looser than the first. The rings in `end` must
 * carry on below y 19.8, where the last arm ring lies.
 */
const longSleeve = (end: Ring[]) =>
  loft([
    [2.6, 27.1, 0, 0, 0],
    [2.9, 26.6, 0, 0.95, 0.98],
    ...widen([...upperArm, forearm[1]], 0.26).map(([x, y, z, width, depth], index): Ring => [
      x + (index ? 0 : 0.1),
      y,
      z,
      width + index * 0.05,
      depth + index * 0.05,
    ]),
    ...end,
  ])

/** A collar that lies on the shoulders; `depthAt` says how far down the bodice it reaches at an angle from the front. */
function collar(depthAt: (angle: number) => number, ease = 0.3): Shape {
  const ringAt = spline(widen(chest, ease))
  return surface(72, 8, (u, v) => {
    // u 0.5 is the front, and both ends of u meet at the back. `depthAt` gets the angle without
    // its sign, from 0 to π, which makes the collar symmetric.
    const angle = (2 * u - 1) * Math.PI
    // At v 0 the collar is at the neck for each angle. The x of the ring is dropped because the
    // chest rings are centred on 0.
    const [, y, z, width, depth] = ringAt(v * depthAt(Math.abs(angle)))
    return [width * Math.sin(angle), y + 0.08, z + depth * Math.cos(angle)]
  })
}

/**
 * The sine swells to a rounded lobe on each side, deepest at 0.46 near 0.6 radians. `Math.min`
 * holds it at π from about 1.21 on, so the back stays at 0.22. The last term cuts the notch at the
 * front, and `Math.max` keeps a rounding error from reaching the root as a negative number.
 */
const roundCollar = () =>
  collar(
    angle =>
      0.22 +
      0.24 * Math.sqrt(Math.max(0, Math.sin(Math.min(Math.PI, angle * 2.6)))) -
      0.2 * below(angle, 0.02, 0.08),
  )
/**
 * `hem` is the height at which the legs end. It must stay below 15.1, or the ring 0.7 above it
 * would no longer lie under the one at 15.8. The last ring ignores `ease`, so the legs close in at
 * the thigh.
 */
const bloomers = (ease: number, hem: number) => [
  loft([
    [0, 21.4, 0.1, 2.15, 1.7],
    [0, 19, 0.05, 2.6 + ease, 1.95 + ease],
    [0, 17, 0, 2.8 + ease, 1.9 + ease],
    [0, 15.2, 0, 0.6, 1],
  ]),
  ...pair(
    loft([
      [1.35, 18, 0, 1.35 + ease, 1.6 + ease],
      [1.6, 15.8, 0, 1.5 + ease, 1.65 + ease],
      [1.6, hem + 0.7, 0.05, 1.45 + ease, 1.55 + ease],
      [1.5, hem, 0.05, 1.4, 1.45],
    ]),
  ),
]

function lolita(color: string, ribbon: string): Piece[] {
  const hem: Ring = [0, 12.4, 0, 6.3, 5.9]
  const skirt: Ring[] = [[0, 21.5, 0.1, 2.2, 1.78], [0, 19.8, 0.05, 3.6, 3.2], [0, 16.4, 0, 5.2, 4.9], hem]
  const dots: Paint = (u, v) => {
    const row = Math.floor(v * 11)
    // Odd rows shift by 1/56, half the distance between two of the 28 dots, which staggers them.
    // The dots end at v 0.82, above the stripes.
    const spots = dot(repeat(u + (row % 2) / 56, 28), repeat(v, 11), 0.13) * below(v, 0.82, 0.001)
    return layer(
      [color, 1],
      [ivory, spots],
      [ribbon, stripe(v, 0.92, 0.018)],
      [ivory, stripe(v, 0.87, 0.006)],
    )
  }
  // The two big frills begin inside the skirt, at 5.9 and 5.5 against its 6.3, and reach down to y
  // 11.3 and 10.5 against 12.4, so they show below it as petticoats.
  return [
    printed('skirt', dots, gathered(skirt, 16, 0.28)),
    cloth('bodice', color, bodice(), ...pair(puffSleeve())),
    cloth(
      'lace',
      ivory,
      roundCollar(),
      neckband(),
      frill([0, 12.7, 0, 5.9, 5.5], 1.4, 0.9, 34),
      frill([0, 12, 0, 5.5, 5.1], 1.5, 0.9, 30),
      ...pair(frill(cuff, 0.55, 0.3, 10)),
      ...bloomers(0.1, 13.6),
      ...spread(3, 24.6, 22.6, y => ball([0, y, 2.1 - 0.07 * (24.6 - y)], 0.15)),
    ),
    cloth(
      'ribbons',
      ribbon,
      hoop([0, 21.45, 0.1, 2.2, 1.78], 0.28),
      ...place(bow(), [0, 26.5, 1.72], { size: 0.95, pitch: -0.5 }),
      ...place(bow(1.3), [0, 21.6, -2.5], { size: 2.3, pitch: -0.55, yaw: Math.PI }),
      ...pair(...place(bow(), [3.75, 14, 4.7], { size: 0.85, pitch: -0.2, yaw: 0.65 })),
    ),
  ]
}

function sailor(): Piece[] {
  const navy = '#2F4270'
  // The stripe fills a third of the space between its middle and the edge: at 0.9 it reaches 0.017
  // to either side.
  const trimmed =
    (at: number): Paint =>
    (_, v) =>
      layer([navy, 1], [ivory, stripe(v, at, (1 - at) / 6)])
  const pleats = loft(
    [
      [0, 21.4, 0.1, 2.2, 1.75],
      [0, 18.6, 0.05, 3.35, 2.75],
      [0, 13, 0, 5, 4.5],
    ],
    {
      columns: 160,
      // A sawtooth instead of a cosine gives pleats with one sharp edge. Adding 1 keeps the value
      // positive, since `%` of a negative number is negative and would leave the range of
      // `repeat`.
      relief: (angle, along) => [0.5 * along * repeat(angle / turn + 1, 20)],
    },
  )
  // The front runs from 0.62 in the middle up to 0.24 at 1.1 radians, which forms the V. Past
  // about 2.35 radians the second term takes over with 0.58 and makes the square flap at the back.
  const flap = collar(angle =>
    Math.max(lerp(0.62, 0.24, Math.min(1, angle / 1.1)), 0.58 * below(2.35, angle, 0.12)),
  )
  return [
    cloth('blouse', ivory, bodice(0.18), ...pair(puffSleeve()), ...bloomers(0.05, 14.4)),
    printed('skirt', trimmed(0.9), pleats),
    printed('collar', trimmed(0.78), flap),
    cloth('bands', navy, neckband(), hoop([0, 21.3, 0.1, 2.25, 1.8], 0.25), ...pair(hoop(cuff, 0.2))),
    cloth('scarf', '#C8323E', ...place(bow(1.3), [0, 24.6, 2.35], { size: 1.25 })),
    cloth('buttons', gold, ...pair(ball([1.1, 20.3, 2.1], 0.17), ball([1.25, 19.3, 2.45], 0.17))),
  ]
}

/** A high-waisted skirt over a blouse with wide sleeves. */
function ruqun(): Piece[] {
  const sash: Ring = [0, 24.3, 0.1, 2.55, 2.05]
  const silk: Paint = (u, v) => {
    const [x, y] = [repeat(u + (Math.floor(v * 10) % 2) / 24, 12), repeat(v, 10)]
    // The cosine of 2.5 times the angle, without its sign, peaks five times in a circle. The edge
    // thus moves between 0.06 and 0.16 from the centre and draws five petals.
    const petal = below(
      Math.hypot(x * 1.2, y),
      0.06 + 0.1 * Math.abs(Math.cos(2.5 * Math.atan2(x * 1.2, y))),
      0.02,
    )
    return layer(
      ['#E4F0E8', 1],
      ['#5E9FA4', v ** 1.3],
      [ivory, petal * below(0.5, v, 0.001)],
      [gold, stripe(v, 0.985, 0.008)],
    )
  }
  const sleeveEnd: Ring = [5.6, 17.9, 0.3, 1.5, 1.9]
  // z grows from 2.4 to 4.8 to keep the ribbon in front of the widening skirt; a fuller skirt
  // needs larger values here.
  const ribbon = tube(
    [
      [0.3, 24.2, 2.4, 0.15],
      [0.8, 20.5, 3.1, 0.26],
      [0.7, 16, 3.9, 0.28],
      [1.3, 11, 4.6, 0.3],
      [1.2, 9.6, 4.8, 0.02],
    ],
    { flat: 0.2 },
  )
  return [
    printed(
      'skirt',
      silk,
      gathered([sash, [0, 20, 0.05, 3.2, 2.8], [0, 12, 0, 4.5, 4], [0, 2.4, 0, 5.8, 5.2]], 18, 0.36),
    ),
    cloth('blouse', '#F6CFCC', bodice(), ...pair(longSleeve([sleeveEnd]))),
    cloth(
      'borders',
      '#E07C8A',
      neckband(),
      collar(angle => 0.1 + 0.5 * below(angle, 0.2, 0.5), 0.22),
      loft(widen([[0, 24.9, 0.1, 2.55, 1.95], sash, [0, 23.7, 0.1, 2.62, 2.12]], 0.14)),
      ...pair(hoop(sleeveEnd, 0.16)),
    ),
    cloth('ribbons', '#B83240', ...pair(ribbon), ...place(bow(0.5), [0, 24.3, 2.45], { size: 1.1 })),
    cloth('brooch', gold, ...place(blossom(), [0, 24.3, 2.75], { size: 0.36 })),
  ]
}

function sweater(): Piece[] {
  // 144 columns give each of the 24 ribs six. The relief ignores the height, so the ribs are
  // equally deep from neck to hem.
  const knit = { columns: 144, relief: (angle: number): [number] => [0.045 * Math.cos(angle * 24)] }
  const hem: Ring = [0, 17.6, 0, 3.15, 2.45]
  const end: Ring = [6, 18.05, 0.62, 0.6, 0.6]
  // The two lowest chest rings are left out, so the knit hangs loose from y 24.4. It swells to 3.4
  // and draws in to 3.15 at the hem, as if held by the band.
  return [
    {
      ...cloth(
        'knit',
        '#C4803C',
        loft(
          [...widen(chest.slice(0, 4), 0.25), [0, 21.5, 0.1, 2.95, 2.35], [0, 18.6, 0, 3.4, 2.65], hem],
          knit,
        ),
        hoop(hem, 0.3),
        hoop([0, 27.6, -0.1, 1.2, 1.2], 0.42),
        ...pair(longSleeve([[5.8, 18.6, 0.5, 1, 1], end]), hoop(end, 0.2)),
      ),
      roughness: 1,
    },
    {
      ...cloth(
        'shorts',
        ivory,
        ...bloomers(0.2, 13),
        ...pair(frill([1.5, 13.1, 0.05, 1.4, 1.45], 0.7, 0.3, 12)),
        ...place(blossom(), [1.2, 24.6, 2.05], { size: 0.6, yaw: 0.35 }),
      ),
      glow: 0.22,
    },
  ]
}

function stockings(rings: Ring[]): Piece[] {
  // The rings must run from top to bottom, as the first one carries the lace and the foot is
  // appended to the last. At 0.09 the lace lies just outside the knit at 0.07.
  const [top] = widen(rings, 0.09)
  return [
    cloth('knit', ivory, ...pair(loft(widen([...rings, ...foot], 0.07)))),
    { ...cloth('lace', ivory, ...pair(frill(top, -0.5, 0.18, 12), hoop(top, 0.08))), glow: 0.15 },
  ]
}

/**
 * Both the top of the sole and the lower edge of the upper, so the two meet without a gap.
 */
const soleRing: Ring = [1.5, 0.05, 0.72, 1.04, 1.88]
const sole = () =>
  loft([[1.5, -0.4, 0.72, 0, 0], [1.5, -0.4, 0.72, 1, 1.84], [1.5, -0.2, 0.72, 1.06, 1.9], soleRing])
const vamp: Ring[] = [[1.47, 1.25, 0.2, 0.76, 1.1], [1.5, 0.85, 0.62, 0.96, 1.66], soleRing]
const toeCap = () => ball([1.5, 0.42, 1.55], 0.93, 0.76, 1.03)

/**
 * `socks-knee` replaces the first shin ring at y 8.85 with one at 8.1 and so ends below the knee,
 * while `socks-long` begins with the thigh ring at 12.
 */
export const clothes: Record<string, () => Piece[]> = {
  'dress-lolita': () => lolita('#E8808F', '#A82838'),
  'dress-lolita-sky': () => lolita('#8FB4DE', '#34508C'),
  'dress-lolita-night': () => lolita('#3A3044', '#9A2438'),
  'dress-sailor': sailor,
  'dress-ruqun': ruqun,
  'knit-sweater': sweater,
  'socks-knee': () => stockings([[1.46, 8.1, -0.02, 1, 1.06], ...shin.slice(1)]),
  'socks-long': () => stockings([...thigh.slice(2), ...shin]),
  'shoes-strap': () => [
    {
      ...cloth(
        'leather',
        '#7A1C28',
        ...pair(
          sole(),
          loft(vamp),
          toeCap(),
          hoop([1.45, 1.85, -0.08, 0.72, 0.76], 0.11),
          ...place(bow(0.3), [1.5, 1.25, 1.7], { size: 0.55, pitch: -0.9 }),
        ),
      ),
      roughness: 0.45,
    },
  ],
  'shoes-boots': () => {
    const top: Ring = [1.47, 5.4, -0.1, 1.14, 1.2]
    // Each height gives two strips that cross in the middle, hence the `flat`. They rise by 0.6,
    // so one that starts at 4.4 ends at 5, below the boot's top at 5.4.
    const laces = spread(4, 2, 4.4, y =>
      [1, -1].map(side =>
        tube([
          [1.46 - 0.35 * side, y, 0.68 + y * 0.05, 0.06],
          [1.46, y + 0.3, 0.82 + y * 0.05, 0.06],
          [1.46 + 0.35 * side, y + 0.6, 0.7 + y * 0.05, 0.06],
        ]),
      ),
    ).flat()
    return [
      {
        ...cloth(
          'leather',
          '#8A5634',
          ...pair(loft([top, [1.46, 3.6, -0.1, 0.95, 1], [1.45, 2.1, -0.05, 0.82, 0.9], ...vamp]), toeCap()),
        ),
        roughness: 0.5,
      },
      cloth('soles', '#3E2A22', ...pair(sole())),
      cloth('laces', ivory, ...pair(hoop(top, 0.26), ...laces)),
    ]
  },
}
