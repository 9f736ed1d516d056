/** Smooth shapes for the doll, in centimetres: y is up, z is towards the viewer, and the soles are at 0. */
import { BufferGeometry, Color, Float32BufferAttribute, MathUtils, Vector3 } from 'three'
import type { Paint } from './paint'

export type Shape = BufferGeometry
export type Point = number[]

export interface Finish {
  color: string
  /** Multiplies `color`, by the shape's UV coordinates. */
  paint?: Paint
  roughness?: number
  /** The share of `color` that is reflected. The studio lights are strong, and bleach what reflects it all. */
  reflectance?: number
  /** Emitted light, which keeps a trim pale whatever colour the part is given. */
  glow?: number
  translucent?: boolean
}

/** Shapes that become one mesh with one material. */
export interface Piece extends Finish {
  name: string
  shapes: Shape[]
}

/** The reflected colour, in linear light. */
export const albedoOf = ({ color, reflectance = 0.55 }: Finish) =>
  new Color(color).multiplyScalar(reflectance)

export const { clamp, lerp, smoothstep } = MathUtils
export const turn = 2 * Math.PI

/** Calls `make` with `count` even steps from `from` to `to`. */
export const spread = <T>(count: number, from: number, to: number, make: (at: number, index: number) => T) =>
  Array.from({ length: count }, (_, index) => make(lerp(from, to, index / (count - 1)), index))

/** A smooth path through rows of numbers, from 0 at the first row to 1 at the last. */
export function spline(rows: number[][]) {
  const last = rows.length - 1
  return (at: number) => {
    const index = clamp(Math.floor(at * last), 0, last - 1)
    const t = at * last - index
    return rows[index].map((from, column) => {
      const to = rows[index + 1][column]
      const before = rows[index - 1]?.[column] ?? 2 * from - to
      const after = rows[index + 2]?.[column] ?? 2 * to - from
      const cubic = 3 * (from - to) + after - before
      return from + (t / 2) * (to - before + t * (2 * before - 5 * from + 4 * to - after + t * cubic))
    })
  }
}

/** Vertices in one place share their normal, so that seams and poles do not show. */
function smoothNormals(shape: Shape) {
  shape.computeVertexNormals()
  const { position, normal } = shape.attributes
  const sums = new Map<number, Vector3>()
  const vertex = new Vector3()
  const shared = Array.from({ length: position.count }, (_, index) => {
    const { x, y, z } = vertex.fromBufferAttribute(position, index).multiplyScalar(1000).round()
    const key = (x * 1e5 + y) * 1e5 + z
    const sum = sums.get(key) ?? new Vector3(0, 1e-4, 0)
    sums.set(key, sum)
    return sum.add(vertex.fromBufferAttribute(normal, index))
  })
  shared.forEach((sum, index) => normal.setXYZ(index, ...sum.normalize().toArray()))
}

/** A grid of points; `u` and `v` run from 0 to 1 and are the UV coordinates, unless a point brings its own. */
export function surface(columns: number, rows: number, pointAt: (u: number, v: number) => Point): Shape {
  const [positions, uvs, indices]: number[][] = [[], [], []]
  for (let row = 0; row <= rows; row++)
    for (let column = 0; column <= columns; column++) {
      const [x, y, z, u = column / columns, v = row / rows] = pointAt(column / columns, row / rows)
      const here = row * (columns + 1) + column
      const below = here + columns + 1
      positions.push(x, y, z)
      uvs.push(u, v)
      if (row < rows && column < columns) indices.push(here, below, here + 1, here + 1, below, below + 1)
    }
  const shape = new BufferGeometry().setIndex(indices)
  shape.setAttribute('position', new Float32BufferAttribute(positions, 3))
  shape.setAttribute('uv', new Float32BufferAttribute(uvs, 2))
  smoothNormals(shape)
  return shape
}

export function ball([x, y, z]: Point, width: number, height = width, depth = width): Shape {
  const steps = Math.max(width, height) > 0.4 ? 14 : 6
  return surface(steps * 2, steps, (u, v) => {
    const ring = Math.sin(v * Math.PI)
    return [
      x + width * ring * Math.sin(u * turn),
      y + height * Math.cos(v * Math.PI),
      z + depth * ring * Math.cos(u * turn),
    ]
  })
}

/** A level ellipse: its centre, half its width and half its depth. */
export type Ring = [x: number, y: number, z: number, width: number, depth: number]

interface LoftOptions {
  /** Adds to the radius and to the height, by the angle from the front and the way along the rings (0 to 1). */
  relief?: (angle: number, along: number) => [outward: number, upward?: number]
  columns?: number
  /** Only this angle to either side of the front. */
  reach?: number
}

/** A skin over rings: a limb, a bodice, a skirt. */
export function loft(rings: Ring[], { relief, columns = 32, reach = Math.PI }: LoftOptions = {}): Shape {
  const ringAt = spline(rings)
  return surface(columns, (rings.length - 1) * 5, (u, v) => {
    const [x, y, z, width, depth] = ringAt(v)
    const angle = (2 * u - 1) * reach
    const [outward, upward = 0] = relief?.(angle, v) ?? [0]
    return [x + (width + outward) * Math.sin(angle), y + upward, z + (depth + outward) * Math.cos(angle)]
  })
}

export const widen = (rings: Ring[], by: number) =>
  rings.map(([x, y, z, width, depth]): Ring => [x, y, z, width + by, depth + by])

/** A cord through points whose fourth number is the radius. It is `flat` times as thick in the direction `facing`. */
export function tube(points: Point[], { flat = 1, facing = [0.01, 0.02, 1], steps = 5 } = {}): Shape {
  const pointAt = spline(points)
  return surface(8, (points.length - 1) * steps, (u, v) => {
    const [x, y, z, radius] = pointAt(v)
    const along = new Vector3(...pointAt(v + 0.001)).sub(new Vector3(x, y, z))
    const side = new Vector3(...facing).cross(along).normalize()
    const front = along.cross(side).normalize()
    return new Vector3(x, y, z)
      .addScaledVector(side, radius * Math.cos(u * turn))
      .addScaledVector(front, radius * flat * Math.sin(u * turn))
      .toArray()
  })
}

/** A cord around a ring. */
export const hoop = ([x, y, z, width, depth]: Ring, radius: number) =>
  surface(40, 8, (u, v) => {
    const outward = radius * Math.sin(v * turn)
    return [
      x + (width + outward) * Math.sin(u * turn),
      y + radius * Math.cos(v * turn),
      z + (depth + outward) * Math.cos(u * turn),
    ]
  })

/** The shapes and their mirror images on the doll's other side. */
export const pair = (...shapes: Shape[]): Shape[] =>
  shapes.flatMap(shape => {
    const mirrored = shape.clone().scale(-1, 1, 1)
    mirrored.index!.array.reverse()
    return [shape, mirrored]
  })

/** Moves shapes that were made at the origin, after scaling them and turning them about z, x and y. */
export const place = (shapes: Shape[], [x, y, z]: Point, { size = 1, roll = 0, pitch = 0, yaw = 0 } = {}) =>
  shapes.map(shape =>
    shape.scale(size, size, size).rotateZ(roll).rotateX(pitch).rotateY(yaw).translate(x, y, z),
  )

/** A ribbon bow at the origin, two units wide and facing the viewer. */
export function bow(tails = 1): Shape[] {
  const loop = surface(20, 12, (u, v) => {
    const height = (0.1 + 0.52 * v ** 0.8) * Math.sqrt(1 - v ** 8)
    const crease = 1 - 0.75 * Math.exp(-((Math.cos(u * turn) / 0.35) ** 2)) * (1 - v)
    const y = height * Math.cos(u * turn)
    return [v * (1.05 + 0.1 * Math.abs(y)), y + 0.14 * v, 0.45 * height * crease * Math.sin(u * turn)]
  })
  const tail = tube(
    [
      [0.05, 0, 0, 0.08],
      [0.3, -0.5 * tails, 0.06, 0.17],
      [0.42, -tails, 0, 0.21],
      [0.62, -1.25 * tails, 0.05, 0.02],
    ],
    { flat: 0.2 },
  )
  return [ball([0, 0, 0.04], 0.19, 0.22, 0.2), ...pair(loop, tail)]
}

/** Five petals at the origin, two units across and facing the viewer. */
export const blossom = (): Shape[] =>
  spread(5, 0, 0.8 * turn, angle =>
    ball([0, 0.22, 0], 0.16, 0.2, 0.05).scale(2.4, 2.4, 2.4).rotateX(0.3).rotateZ(angle),
  )
