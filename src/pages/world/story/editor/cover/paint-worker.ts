import { fontFamilies, paintShapes } from '@/utils/drawing/paint'
import type { Drawing } from '@/utils/drawing/shapes'

export interface PaintJob {
  /** Opaque, and without pictures and custom shapes, which cannot be sent to a worker. */
  drawing: Drawing
  scale: number
  jpegQuality: number
  families: typeof fontFamilies
}

async function paint({ drawing: { width, height, shapes }, scale, jpegQuality, families }: PaintJob) {
  Object.assign(fontFamilies, families)
  // eslint-disable-next-line browsers/support -- this worker is started only where it exists
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  try {
    const context = canvas.getContext('2d', { willReadFrequently: true })!
    context.scale(canvas.width / width, canvas.height / height)
    paintShapes(context as unknown as CanvasRenderingContext2D, shapes)
    const isPainted = context.getImageData(0, 0, 1, 1).data[3] > 0 // out of memory, a canvas stays empty
    return isPainted ? await canvas.convertToBlob({ type: 'image/jpeg', quality: jpegQuality }) : undefined
  } finally {
    canvas.width = 0
  }
}

// Replies on the job's own port, with the JPEG or with nothing.
onmessage = async ({ data, ports: [reply] }: MessageEvent<PaintJob>) =>
  reply.postMessage(await paint(data).catch(() => undefined))
