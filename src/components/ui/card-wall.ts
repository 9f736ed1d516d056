/** Puts each item, in order, into the column that is shorter so far; the left one on a tie. */
export function balanceColumns<Item>(items: readonly Item[], heightOf: (item: Item) => number) {
  const columns: [Item[], Item[]] = [[], []]
  const heights = [0, 0]
  for (const item of items) {
    // Sums of equal fractions in another order differ in their last digits, which must not break a tie.
    const shorter = heights[1] < heights[0] - 0.001 ? 1 : 0
    columns[shorter].push(item)
    heights[shorter] += heightOf(item)
  }
  return columns
}

/** Estimates the lines of a text, where a line holds `perLine` Chinese characters. */
export function estimateLines(text: string, perLine: number): number {
  const narrow = text.split('').filter(character => character.charCodeAt(0) < 128).length
  return Math.max(1, Math.ceil((text.length - narrow + 0.55 * narrow) / perLine))
}
