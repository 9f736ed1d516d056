import { clamp } from '@vueuse/core'
import { readNumber, readObject } from '@/utils/format/values'

/** `scale` multiplies the fitted size; `x` and `y` move the model right and down by parts of its shown size. */
export interface Live2dTransform {
  scale: number
  x: number
  y: number
}

/** Reads a stored placement and keeps it within its limits. Anything unreadable is the fitted placement. */
export function normalizeTransform(stored?: unknown): Live2dTransform {
  const { scale, x, y } = readObject(stored)
  return {
    scale: clamp(readNumber(scale) || 1, 0.3, 4),
    x: clamp(readNumber(x), -1, 1),
    y: clamp(readNumber(y), -1, 1),
  }
}
