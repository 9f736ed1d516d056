/*
 * Samples a paint, a function from u and v to a colour, into pixels and encodes them as PNG or
 * PSD.
 */
import { PNG } from 'pngjs'
import type { Paint } from '../models/paint'

function rasterize(paint: Paint, width: number, height: number): Uint8ClampedArray {
  const pixels = new Uint8ClampedArray(width * height * 4)
  for (let pixel = 0; pixel < width * height; pixel++) {
    // Samples the middle of each pixel: at a width of 4 the first u is 0.125.
    const rgba = paint(((pixel % width) + 0.5) / width, (Math.floor(pixel / width) + 0.5) / height)
    // The clamped array rounds, and holds values above 1 at 255 instead of wrapping.
    for (let channel = 0; channel < 4; channel++) pixels[pixel * 4 + channel] = rgba[channel] * 255
  }
  return pixels
}

export function toPng(paint: Paint, width: number, height = width): Uint8Array {
  const png = new PNG({ width, height })
  png.data.set(rasterize(paint, width, height))
  return PNG.sync.write(png, { filterType: 1, deflateLevel: 3 })
}

/** A PSD file without layers: a header, three empty sections, and the uncompressed red, green and blue planes. */
export function toPsd(paint: Paint, size: number): Uint8Array {
  // The zeros left unwritten matter: after 26 bytes of header come three section lengths of 4
  // bytes and a compression code of 2, where 0 means raw.
  const header = Buffer.alloc(40)
  header.write('8BPS')
  header.writeUInt16BE(1, 4) // version
  header.writeUInt16BE(3, 12) // channels
  header.writeUInt32BE(size, 14)
  header.writeUInt32BE(size, 18)
  header.writeUInt16BE(8, 22) // bits per channel
  header.writeUInt16BE(3, 24) // RGB
  const pixels = rasterize(paint, size, size)
  const planes = [0, 1, 2].map(channel => Buffer.from(pixels.filter((_, at) => at % 4 === channel)))
  return Buffer.concat([header, ...planes])
}
