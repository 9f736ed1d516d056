import { CanvasTexture, SRGBColorSpace, type Texture } from 'three'
import { parseColor } from '@/utils/format/color'
import type { MakeupLayerSpec, MaskMode } from './commands'
import type { Fill } from './doll'
import type { TextureImageCache } from './image-cache'

/** The masks that a tint is painted through. A side without a mask of its own uses the shared one. */
export function chooseMasks<Mask>(
  { mask, leftMask, rightMask }: Partial<Record<'mask' | 'leftMask' | 'rightMask', Mask>>,
  mode: MaskMode = 'both',
): Mask[] {
  const sides = [
    mode === 'right' ? undefined : (leftMask ?? mask),
    mode === 'left' ? undefined : (rightMask ?? mask),
  ]
  return [...new Set(leftMask || rightMask ? sides : [mask])].filter(it => it !== undefined)
}

/** Turns a mask's pixels into the colour, as opaque as the mask is bright. */
export function tintPixels(pixels: Uint8ClampedArray, color: string) {
  const [red, green, blue] = parseColor(color)
  for (let at = 0; at < pixels.length; at += 4) {
    const luminance = 0.299 * pixels[at] + 0.587 * pixels[at + 1] + 0.114 * pixels[at + 2]
    pixels[at + 3] = Math.round((luminance * pixels[at + 3]) / 255)
    pixels[at] = red
    pixels[at + 1] = green
    pixels[at + 2] = blue
  }
}

export function canvasSize({ width, height }: { width: number; height: number }, maxSide: number) {
  const scale = Math.min(1, maxSide / Math.max(width, height))
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** Draws the layers over `fill`, at the size of their first image. Without any image there is no texture. */
export async function composeMaskedTexture(
  images: TextureImageCache,
  layers: MakeupLayerSpec[],
  fill: Fill,
  maxSide: number,
): Promise<Texture | undefined> {
  const loaded = await Promise.all(
    layers.map(layer =>
      Promise.all([layer.base, layer.mask, layer.leftMask, layer.rightMask].map(url => images.load(url))),
    ),
  )
  const reference = loaded.flat().find(Boolean)
  if (!reference) return
  const { width, height } = canvasSize(reference, maxSide)
  const createContext = () =>
    Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', {
      willReadFrequently: true,
    })!
  const context = createContext()
  const scratch = createContext()

  context.fillStyle = typeof fill === 'string' ? fill : '#ffffff'
  context.fillRect(0, 0, width, height)
  if (typeof fill !== 'string') context.drawImage(fill, 0, 0, width, height)
  for (const [index, [base, mask, leftMask, rightMask]] of loaded.entries()) {
    const { color, maskMode } = layers[index]
    if (base) context.drawImage(base, 0, 0, width, height)
    if (!color) continue
    for (const chosen of chooseMasks({ mask, leftMask, rightMask }, maskMode)) {
      scratch.clearRect(0, 0, width, height)
      scratch.drawImage(chosen, 0, 0, width, height)
      const pixels = scratch.getImageData(0, 0, width, height)
      tintPixels(pixels.data, color)
      scratch.putImageData(pixels, 0, 0)
      context.drawImage(scratch.canvas, 0, 0)
    }
  }
  // iOS counts a canvas against its memory limit until the next garbage collection.
  scratch.canvas.width = 0

  const texture = new CanvasTexture(context.canvas)
  texture.flipY = false
  texture.colorSpace = SRGBColorSpace
  return texture
}
