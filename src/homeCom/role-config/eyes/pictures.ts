import { api } from '@/api'
import type { ToastOptions } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { box, exportDrawing, fetchPicture, loadPicture, type Shape } from '@/utils/drawing'
import type { Iris } from './presets/items'

const eyeUploadMaxBytes = 3 * 1024 * 1024
const side = 250
const square = box(0, 0, side, side)

class TooLargeError extends Error {}

export const showPictureFailure = (error: unknown, fallback: string, options?: ToastOptions) =>
  showFailure(error, error instanceof TooLargeError ? t('roleConfig.eyes.imageTooLarge') : fallback, options)

export const isGifFile = ({ name }: File) => /\.gif(\?|$)/i.test(name)
export const isPngFile = ({ name }: File) => /\.png(\?|$)/i.test(name)

const exportEye = (...shapes: Shape[]) =>
  exportDrawing({ width: side, height: side, shapes }, { name: 'eye', scale: devicePixelRatio })

async function decode(file: Blob) {
  const picture = await loadPicture(file)
  if (!picture) throw new TypeError('The picture cannot be decoded')
  return picture
}

async function ensureEyePngUnderLimit(file: File): Promise<File> {
  if (file.size <= eyeUploadMaxBytes) return file
  const smaller = await exportEye({
    kind: 'picture',
    picture: await decode(file),
    box: square,
    fit: 'contain',
  })
  if (smaller.size > eyeUploadMaxBytes) throw new TooLargeError()
  return smaller
}

/** Returns the object path. */
export const uploadEyePresetFile = async (file: File) =>
  api.agent.uploadMyEyePreset(await ensureEyePngUnderLimit(file))

/** The picture at this URL, stretched to the square and flipped left to right. */
export async function exportMirroredEye(url: string): Promise<File> {
  const picture = await decode(await fetchPicture(url, { withLogin: true }))
  return exportEye({
    kind: 'custom',
    paint(context) {
      context.scale(-1, 1)
      context.drawImage(picture, -side, 0, side, side)
    },
  })
}

/** The iris that `EyeView.vue` draws with CSS, as a picture for the hardware. */
export function renderGradientEyePng({ colors, pupilColor, pupilScale }: Iris): Promise<File> {
  const middle = side / 2
  const pupil = middle * pupilScale

  function paint(context: CanvasRenderingContext2D) {
    function radial(x: number, y: number, radius: number, stops: [offset: number, color: string][]) {
      const gradient = context.createRadialGradient(x, y, 0, x, y, radius)
      for (const stop of stops) gradient.addColorStop(...stop)
      return gradient
    }
    function disc(x: number, y: number, radius: number, fill: string | CanvasGradient) {
      context.beginPath()
      context.arc(x, y, radius, 0, 2 * Math.PI)
      context.fillStyle = fill
      context.fill()
    }

    const irisFill = radial(100, 85, Math.hypot(side - 100, side - 85), [
      [0, colors[0]],
      [0.62, colors[1]],
      [1, colors[2]],
    ])
    const darkPupil = radial(middle - 0.12 * pupil, middle - 0.24 * pupil, 1.67 * pupil, [
      [0, '#34323d'],
      [0.78, '#050507'],
    ])
    disc(middle, middle, middle, irisFill)
    disc(middle, middle, pupil, pupilColor || darkPupil)
    disc(85, 72.5, 25, 'rgba(255,255,255,0.9)')
  }

  return exportEye({ kind: 'custom', paint })
}
