type Units = [suffix: string, size: number][]
const western: Units = [
  ['k', 1e3],
  ['m', 1e6],
  ['b', 1e9],
  ['t', 1e12],
  ['q', 1e15],
]
const simplified: Units = [
  ['万', 1e4],
  ['亿', 1e8],
  ['兆', 1e12],
]
const traditional: Units = [
  ['萬', 1e4],
  ['億', 1e8],
  ['兆', 1e12],
]

function unitsOf(locale: string): Units {
  if (!/^zh([-_]|$)/i.test(locale)) return western
  return /[-_](hant|tw|hk|mo)([-_]|$)/i.test(locale) ? traditional : simplified
}

/** A count in at most five characters, such as 1.23k, or 1.23万 where people count in ten thousands. */
export function formatCompactCount(count: unknown, locale = 'en-US'): string {
  const whole = Math.max(0, Math.trunc(Number(count)) || 0)
  const units = unitsOf(locale)
  if (whole < units[0][1]) return String(whole)
  const inUnit = (size: number) => {
    const digits = String(Math.trunc(whole / size)).length
    return Number((whole / size).toFixed(Math.max(0, 3 - digits)))
  }
  // A value that rounds up to the next unit uses that unit: 1m, not 1000k.
  const [suffix, size] = units.find(
    ([, size], at) => !units[at + 1] || inUnit(size) < units[at + 1][1] / size,
  )!
  return inUnit(size) + suffix
}
