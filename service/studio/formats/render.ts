/** Draws pieces without a GPU, lit about as the editor lights them. */
import { Color, Matrix4, SRGBColorSpace, Vector3 } from 'three'
import type { Paint, Rgba } from '../models/paint'
import { albedoOf, clamp, type Piece, type Shape } from '../models/shapes'

export interface Shot {
  /** The height on the doll that is in the middle of the picture, and the height that the picture covers. */
  middle: number
  span: number
  /** How far the doll is turned, in radians. */
  yaw: number
  /** How far to the right of the doll's axis the middle of the picture is. */
  aside?: number
}

const samplesPerSide = 2
const key = new Vector3(-3, 4, 6).normalize()
const fill = new Vector3(4, 1, 5).normalize()
const highlight = key
  .clone()
  .setZ(key.z + 1)
  .normalize()

/** The filmic curve, with the step to sRGB. */
const toDisplay = (light: number) =>
  clamp((light * (light + 0.0246)) / (light * (0.9837 * light + 0.433) + 0.238), 0, 1) ** (1 / 2.2)

/** Calls `plot` with the weights of the three corners for every pixel that the triangle covers. */
function fillTriangle(
  a: Vector3,
  b: Vector3,
  c: Vector3,
  width: number,
  height: number,
  plot: (pixel: number, a: number, b: number, c: number) => void,
) {
  const area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)
  const right = Math.min(width - 1, Math.max(a.x, b.x, c.x))
  const bottom = Math.min(height - 1, Math.max(a.y, b.y, c.y))
  for (let y = Math.max(0, Math.ceil(Math.min(a.y, b.y, c.y))); y <= bottom; y++)
    for (let x = Math.max(0, Math.ceil(Math.min(a.x, b.x, c.x))); x <= right; x++) {
      const ofB = ((x - a.x) * (c.y - a.y) - (c.x - a.x) * (y - a.y)) / area
      const ofC = ((b.x - a.x) * (y - a.y) - (x - a.x) * (b.y - a.y)) / area
      if (ofB >= 0 && ofC >= 0 && ofB + ofC <= 1) plot(y * width + x, 1 - ofB - ofC, ofB, ofC)
    }
}

/** Returns the colour of a piece for a normal that faces the viewer and UV coordinates. */
function createShader(piece: Piece) {
  const { paint, glow = 0, roughness = 0.6 } = piece
  const albedo = albedoOf(piece)
  const color = new Color()
  return (normal: Vector3, u: number, v: number): Rgba => {
    const [red, green, blue, alpha] = paint?.(u, v) ?? [1, 1, 1, 1]
    const light = 0.8 + 1.7 * Math.max(0, normal.dot(key)) + Math.max(0, normal.dot(fill))
    const shine = 0.4 * (1 - roughness) ** 2 * Math.max(0, normal.dot(highlight)) ** 30
    const { r, g, b } = color
      .setRGB(red, green, blue, SRGBColorSpace)
      .multiply(albedo)
      .multiplyScalar(light)
      .addScalar(shine + glow)
    return [toDisplay(r), toDisplay(g), toDisplay(b), alpha]
  }
}

/** A picture for `toPng` of this size, transparent around the doll. */
export function render(
  pieces: Piece[],
  { middle, span, yaw, aside = 0 }: Shot,
  pictureWidth: number,
  pictureHeight: number,
): Paint {
  const [width, height] = [pictureWidth * samplesPerSide, pictureHeight * samplesPerSide]
  const scale = height / span
  const rotation = new Matrix4().makeRotationY(yaw)
  const toScreen = new Matrix4()
    .makeScale(scale, -scale, 1)
    .setPosition(width / 2 - aside * scale, height / 2 + middle * scale, 0)
    .multiply(rotation)
  const depths = new Float32Array(width * height).fill(-Infinity)
  const colors = new Float32Array(width * height * 3)
  const facing = new Vector3()

  function draw(
    { attributes: { position, normal, uv }, index }: Shape,
    shade?: ReturnType<typeof createShader>,
  ) {
    const points = Array.from({ length: position.count }, (_, at) =>
      new Vector3().fromBufferAttribute(position, at).applyMatrix4(toScreen),
    )
    const corners = [0, 0, 0]
    const weights = new Vector3()
    const mix = ({ array, itemSize }: typeof uv, axis: number) =>
      array[corners[0] * itemSize + axis] * weights.x +
      array[corners[1] * itemSize + axis] * weights.y +
      array[corners[2] * itemSize + axis] * weights.z

    function plot(pixel: number, ofA: number, ofB: number, ofC: number) {
      const depth = Math.fround(
        points[corners[0]].z * ofA + points[corners[1]].z * ofB + points[corners[2]].z * ofC,
      )
      if (depth < depths[pixel]) return
      depths[pixel] = depth
      if (!shade) return
      weights.set(ofA, ofB, ofC)
      facing.set(mix(normal, 0), mix(normal, 1), mix(normal, 2)).transformDirection(rotation)
      const rgba = shade(facing.z < 0 ? facing.negate() : facing, mix(uv, 0), mix(uv, 1))
      for (let channel = 0; channel < 3; channel++)
        colors[pixel * 3 + channel] += (rgba[channel] - colors[pixel * 3 + channel]) * rgba[3]
    }

    for (let first = 0; first < index!.count; first += 3) {
      for (let corner = 0; corner < 3; corner++) corners[corner] = index!.array[first + corner]
      fillTriangle(points[corners[0]], points[corners[1]], points[corners[2]], width, height, plot)
    }
  }

  // The depths come first, so that only what is seen is shaded.
  const opaque = pieces.filter(({ translucent }) => !translucent)
  for (const shape of opaque.flatMap(({ shapes }) => shapes)) draw(shape)
  for (const piece of [...opaque, ...pieces.filter(({ translucent }) => translucent)]) {
    const shade = createShader(piece)
    for (const shape of piece.shapes) draw(shape, shade)
  }

  return (u, v) => {
    const first = (Math.floor(v * pictureHeight) * width + Math.floor(u * pictureWidth)) * samplesPerSide
    const covered = [first, first + 1, first + width, first + width + 1].filter(
      pixel => depths[pixel] > -Infinity,
    )
    const rgba: Rgba = [0, 0, 0, covered.length / samplesPerSide ** 2]
    for (const pixel of covered)
      for (let channel = 0; channel < 3; channel++)
        rgba[channel] += colors[pixel * 3 + channel] / covered.length
    return rgba
  }
}
