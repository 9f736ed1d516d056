import { onScopeDispose } from 'vue'
import { exportDrawing, fontFamilies, measureText } from '@/utils/drawing'
import { drawStoryCover } from './drawing'
import type { PaintJob } from './paint-worker'
import PaintWorker from './paint-worker.ts?worker'
import { coverCanvasSize, type CoverTemplate } from './templates'
import type { CoverTexts } from './text'

const timeLimit = 15_000
const jpegQuality = 0.94

/**
 * Returns a function that draws a JPEG of 1525 × 2440 px, or of 150 × 240 px for a thumbnail. The large one would block
 * a slow phone's page for half a second, so a worker paints. The page does where that fails, and before iOS 16.4.
 */
export function useCoverRenderer() {
  const worker = typeof OffscreenCanvas === 'undefined' ? undefined : new PaintWorker()
  const workerFailed = new Promise<undefined>(resolve =>
    worker?.addEventListener('error', () => resolve(undefined)),
  )
  onScopeDispose(() => worker?.terminate())

  async function paintInWorker(job: PaintJob) {
    if (!worker) return
    const { port1, port2 } = new MessageChannel()
    worker.postMessage(job, [port2])
    const reply = new Promise<Blob | undefined>(
      resolve => (port1.onmessage = ({ data }: MessageEvent<Blob | undefined>) => resolve(data)),
    )
    const blob = await Promise.race([reply, workerFailed])
    port1.close()
    return blob && new File([blob], 'cover.jpg', { type: blob.type })
  }

  async function render(template: CoverTemplate, texts: CoverTexts, thumbnail: boolean) {
    const drawing = drawStoryCover(template, texts, measureText, { thumbnail })
    const scale = (thumbnail ? 150 : 1525) / coverCanvasSize.width
    const file = await paintInWorker({ drawing, scale, jpegQuality, families: fontFamilies })
    return file ?? exportDrawing(drawing, { name: 'cover', scale, jpegQuality })
  }

  return (...job: Parameters<typeof render>) =>
    new Promise<File>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error('Canvas export timed out')), timeLimit)
      render(...job)
        .finally(() => clearTimeout(timer))
        .then(resolve, reject)
    })
}
