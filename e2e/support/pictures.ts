import { PNG } from 'pngjs'

/** 400 × 200 px: red on the left, blue on the right. */
export function twoHalves() {
  const png = new PNG({ width: 400, height: 200 })
  for (let pixel = 0; pixel < 400 * 200; pixel++)
    png.data.set(pixel % 400 < 200 ? [255, 0, 0, 255] : [0, 0, 255, 255], pixel * 4)
  return PNG.sync.write(png)
}

/** `twoHalves` as a file to choose. */
export const pictureFile = (name = 'photo.png') => ({ name, mimeType: 'image/png', buffer: twoHalves() })

/** Of one pixel. */
const animations = {
  gif: 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7',
  webp: 'UklGRlIAAABXRUJQVlA4WAoAAAASAAAAAAAAAAAAQU5JTQYAAAD/////AABBTk1GJgAAAAAAAAAAAAAAAAAAAGQAAABWUDhMDQAAAC8AAAAQBxAREYiI/gcA',
}

/** An animated picture of so many bytes, which the app sends as it is. */
export const animationFile = (kind: keyof typeof animations, bytes: number) => ({
  name: `photo.${kind}`,
  mimeType: `image/${kind}`,
  buffer: Buffer.concat([Buffer.from(animations[kind], 'base64')], bytes),
})

/** In a format that the browser cannot read. */
export const heicFile = { name: 'photo.heic', mimeType: 'image/heic', buffer: Buffer.from('    ftypheic') }
