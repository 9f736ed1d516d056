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

/** The bright place around an anchor; none for an anchor that is not laid out. */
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

/** Where the card stands, in px from one edge of the window: above a hole in the lower half, else below it. */
export const guideCardPlace = (
  hole: GuideHole,
  windowHeight: number,
): { top: number } | { bottom: number } =>
  hole.top > windowHeight / 2
    ? { bottom: Math.max(16, windowHeight - hole.top + 14) }
    : { top: hole.top + hole.height + 14 }
