export interface Rect {
  left: number
  top: number
  width: number
  height: number
}

export interface GuideHole extends Rect {
  radius: number
}

const margin = 6

/** The highlighted area around an anchor; undefined when the anchor is not laid out. */
export function guideHole(rect?: Rect, shape?: string): GuideHole | undefined {
  if (!rect?.width || !rect.height) return undefined
  const width = rect.width + 2 * margin
  const height = rect.height + 2 * margin
  return {
    left: Math.max(0, rect.left - margin),
    top: Math.max(0, rect.top - margin),
    width,
    height,
    radius: Math.min(width / 2, height / 2, shape === 'circle' ? Infinity : 20),
  }
}

/** The card's offset from the top or bottom: above a hole in the lower half of the window, else below it. */
export const guideCardPlace = (
  hole: GuideHole,
  windowHeight: number,
): { top: number } | { bottom: number } =>
  hole.top > windowHeight / 2
    ? { bottom: Math.max(16, windowHeight - hole.top + 14) }
    : { top: hole.top + hole.height + 14 }
