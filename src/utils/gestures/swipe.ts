// Rules for pages that lie side by side. Distances are px and velocities px per ms, both positive to the right.

interface Position {
  currentIndex: number
  itemCount: number
}

const minDistance = 8

const orZero = (value: number) => value || 0
const widthOf = (width: number) => Math.max(1, orZero(width))
const isValid = ({ currentIndex, itemCount }: Position) =>
  Number.isInteger(currentIndex) && Number.isInteger(itemCount) && itemCount > 0

/** Empty while the finger has not moved far enough to tell. */
export function detectSwipeAxis({ deltaX, deltaY }: { deltaX: number; deltaY: number }): '' | 'x' | 'y' {
  const [x, y] = [Math.abs(orZero(deltaX)), Math.abs(orZero(deltaY))]
  if (x < minDistance && y < minDistance) return ''
  return x > 1.2 * y ? 'x' : 'y'
}

/** How far the strip follows the finger: one page at most, and with resistance beyond its ends. */
export function resistSwipeOffset(swipe: Position & { deltaX: number; viewportWidth: number }): number {
  if (!isValid(swipe)) return 0
  const deltaX = orZero(swipe.deltaX)
  const width = widthOf(swipe.viewportWidth)
  const beyondEnd = deltaX > 0 ? swipe.currentIndex <= 0 : swipe.currentIndex >= swipe.itemCount - 1
  return beyondEnd ? orZero(Math.round(0.28 * deltaX)) : Math.max(-width, Math.min(width, deltaX))
}

/** The page that comes into view, or -1. */
export function swipeNeighbourIndex(swipe: Position & { offset: number }): number {
  if (!isValid(swipe) || !swipe.offset) return -1
  const index = swipe.currentIndex - Math.sign(swipe.offset)
  return index >= 0 && index < swipe.itemCount ? index : -1
}

/** The page on which a released drag settles, or -1 to stay: it takes a quarter of the width, or a flick. */
export function settleSwipeIndex(
  swipe: Position & { offset: number; velocity: number; viewportWidth: number },
): number {
  const { offset, velocity } = swipe
  const isFar = Math.abs(offset) >= 0.25 * widthOf(swipe.viewportWidth)
  const isFlick = Math.abs(velocity) >= 0.45 && Math.abs(offset) >= minDistance && velocity < 0 === offset < 0
  return isFar || isFlick ? swipeNeighbourIndex(swipe) : -1
}

export const swipeTransitionDirection = (from: number, to: number): '' | 'forward' | 'backward' =>
  from === to ? '' : to > from ? 'forward' : 'backward'

/** Presses that closed an open `SwipeRow`; a `TabPager` around it ignores them. */
export const rowClosingPresses = new WeakSet<Event>()
