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
