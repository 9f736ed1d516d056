/** Which way a finished swipe turns the deck: 1 to the next doll, -1 to the previous, 0 for none. */
export function swipeStep(dx: number, dy: number): 1 | -1 | 0 {
  if (Math.abs(dx) < 42 || Math.abs(dx) < 1.35 * Math.abs(dy)) return 0
  return dx < 0 ? 1 : -1
}
