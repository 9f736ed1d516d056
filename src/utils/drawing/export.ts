import { canvasToFile } from '@/platform/images'
import type { Size } from './geometry'
import { paintShapes } from './paint'
import type { Drawing } from './shapes'

/** The limits of iOS, the lowest of the supported phones. Beyond them a canvas silently stays empty. */
const maxSide = 16_384
const maxArea = 16_777_216

/** The preferred scale, lowered as far as a drawing of this size needs to fit a canvas. */
export const fittingScale = ({ width, height }: Size, preferred: number): number =>
  Math.min(
    preferred,
    maxSide / Math.max(width, height),
    Math.floor(100 * Math.sqrt(maxArea / ((width + 1) * (height + 1)))) / 100,
  )

/** Paints on a new canvas of `scale` pixels for each unit. Throws when no canvas of that size can be had. */
export function renderCanvas(
  size: Size,
  scale: number,
  paint: (context: CanvasRenderingContext2D) => void,
): HTMLCanvasElement {
  const [width, height] = [Math.round(size.width * scale), Math.round(size.height * scale)]
  const isPossible =
    Math.min(width, height) > 0 && Math.max(width, height) <= maxSide && width * height <= maxArea
  const context =
    isPossible && Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')
  if (!context) throw new RangeError(`no canvas of ${width} × ${height} px`)
  context.scale(width / size.width, height / size.height)
  context.imageSmoothingQuality = 'high'
  paint(context)
  return context.canvas
}

function isBlank(canvas: HTMLCanvasElement): boolean {
  const side = 64
  const sample = renderCanvas({ width: side, height: side }, 1, context =>
    context.drawImage(canvas, 0, 0, side, side),
  )
  return !sample.getContext('2d')!.getImageData(0, 0, side, side).data.some(Boolean)
}

export interface ExportOptions {
  /** File name without its extension. */
  name: string
  /** Pixels for each unit of the drawing; 1 unless given. */
  scale?: number
  /** From 0 to 1. The file is a JPEG with it and a PNG without. */
  jpegQuality?: number
}

/** Rejects when the picture is too large for a canvas or comes out empty. */
export async function exportDrawing(drawing: Drawing, { name, scale = 1, jpegQuality }: ExportOptions) {
  const canvas = renderCanvas(drawing, scale, context => paintShapes(context, drawing.shapes))
  try {
    if (isBlank(canvas)) throw new Error('the drawing is empty')
    return await (jpegQuality
      ? canvasToFile(canvas, `${name}.jpg`, 'image/jpeg', jpegQuality)
      : canvasToFile(canvas, `${name}.png`, 'image/png'))
  } finally {
    canvas.width = 0 // iOS frees a canvas late and limits the memory of all of them together
  }
}
