const timePattern =
  /^(\d{4})[-/](\d\d?)[-/](\d\d?)(?:[T ]+(\d\d?):(\d\d)(?::(\d\d)(?:\.(\d+))?)?)? ?(?:(Z)|([+-])(\d\d):?(\d\d)?)?$/i

/**
 * Parses a time of the service into ms: a number, its digits, or a date such as "2025-03-07", "2025-03-07 09:05:33"
 * or "2025-03-07T09:05:33.120+0800". Without a zone it is local time. `Date.parse` is avoided because engines
 * disagree on these forms: WebKit rejects several, and a bare ISO date is UTC everywhere.
 */
export function parseTime(value: unknown): number | undefined {
  const text = String(value ?? '').trim()
  if (/^-?\d+$/.test(text)) return Number(text)
  const match = timePattern.exec(text)
  if (!match) return undefined
  const [year, month, day, hour, minute, second] = match.slice(1, 7).map(part => Number(part ?? 0))
  if (!month || month > 12 || !day || day > 31 || hour > 24 || minute > 59 || second > 59) return undefined
  const [fraction = '', utc, sign, zoneHours = 0, zoneMinutes = 0] = match.slice(7)
  const parts = [
    year,
    month - 1,
    day,
    hour,
    minute,
    second,
    Number(fraction.padEnd(3, '0').slice(0, 3)),
  ] as const
  if (!utc && !sign) return new Date(...parts).getTime()
  const offset = (Number(zoneHours) * 60 + Number(zoneMinutes)) * 60_000
  return Date.UTC(...parts) + (sign === '-' ? offset : -offset)
}

export const padTwo = (value: number): string => String(value).padStart(2, '0')

/** Formats whatever `parseTime` reads, in local time; an unreadable time gives an empty string. */
const formatter = (format: (date: Date) => string) => (value: unknown) => {
  const time = parseTime(value)
  return time === undefined ? '' : format(new Date(time))
}

/** "09:05" */
export const formatClock = formatter(date => `${padTwo(date.getHours())}:${padTwo(date.getMinutes())}`)

/** "2025-03-07" */
export const formatDate = formatter(
  date => `${date.getFullYear()}-${padTwo(date.getMonth() + 1)}-${padTwo(date.getDate())}`,
)

/** "2025-03-07 09:05" */
export const formatDateTime = formatter(date => `${formatDate(+date)} ${formatClock(+date)}`)

/** 65 → "01:05"; an hour counts as 60 minutes. */
export const formatMinutesSeconds = (seconds: number): string =>
  [seconds / 60, seconds % 60].map(part => padTwo(Math.floor(part))).join(':')

/** Local calendar days, so a 23-hour day at a clock change still counts as one. */
export function daysBetween(from: Date | number, to: Date | number): number {
  const midnight = (time: Date | number) => new Date(time).setHours(0, 0, 0, 0)
  return Math.round((midnight(to) - midnight(from)) / 86_400_000)
}
