/** Groups digits in threes with commas, in every language: "54,000". Anything but a number counts as 0. */
export const formatCount = (count: unknown): string => (Number(count) || 0).toLocaleString('en-US')

/** How much of the quota a model uses: 1.5 gives "x1.5". Empty for 1 and for what is no positive number. */
export function formatConsumeMultiplier(value: unknown): string {
  const factor = Number(value)
  const rounded = Math.round(factor * 100) / 100
  return Number.isFinite(factor) && factor > 0 && rounded !== 1 ? `x${rounded}` : ''
}
