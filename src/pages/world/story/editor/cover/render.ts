import { exportDrawing, measureText } from '@/utils/drawing'
import { drawStoryCover } from './drawing'
import { coverCanvasSize, type CoverTemplate } from './templates'
import type { CoverTexts } from './text'

const timeLimit = 15_000

/** A JPEG of 1525 × 2440 px, or of 150 × 240 px for a thumbnail. */
export async function renderFile(
  template: CoverTemplate,
  texts: CoverTexts,
  thumbnail: boolean,
): Promise<File> {
  const drawing = drawStoryCover(template, texts, measureText, { thumbnail })
  const scale = (thumbnail ? 150 : 1525) / coverCanvasSize.width
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('Canvas export timed out')), timeLimit)
    exportDrawing(drawing, { name: 'cover', scale, jpegQuality: 0.94 })
      .finally(() => clearTimeout(timer))
      .then(resolve, reject)
  })
}
