import { clamp } from '@vueuse/core'

export type DateUnit = 'year' | 'month' | 'day'
/** The month counts from 1. */
export type DateParts = Record<DateUnit, number>

export function toDateParts(time: number): DateParts {
  const date = new Date(time)
  return { year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() }
}

/** The first and last value that a wheel offers, given the larger units of `date`. */
export function unitRange(unit: DateUnit, date: DateParts, min: DateParts, max: DateParts): [number, number] {
  if (unit === 'year') return [min.year, max.year]
  const isAt = (limit: DateParts) =>
    limit.year === date.year && (unit === 'month' || limit.month === date.month)
  const last = unit === 'month' ? 12 : new Date(date.year, date.month, 0).getDate()
  return [isAt(min) ? min[unit] : 1, isAt(max) ? max[unit] : last]
}

/** The nearest date that the wheels offer: 31 January turned to February becomes its last day. */
export function clampDate(date: DateParts, min: DateParts, max: DateParts): DateParts {
  const clamped = { ...date }
  for (const unit of ['year', 'month', 'day'] as const) {
    const [first, last] = unitRange(unit, clamped, min, max)
    clamped[unit] = clamp(clamped[unit], first, last)
  }
  return clamped
}

/** The units in the order in which a language writes them. */
export const unitOrder = (locale: string): DateUnit[] =>
  new Intl.DateTimeFormat(locale)
    .formatToParts()
    .flatMap(({ type }) => (type === 'year' || type === 'month' || type === 'day' ? [type] : []))

/** Returns the function that labels a wheel's values: "2026年", "Mar", "9일". */
export function unitLabeller(unit: DateUnit, locale: string): (value: number) => string {
  const format = new Intl.DateTimeFormat(locale, { [unit]: unit === 'month' ? 'short' : 'numeric' })
  return value => {
    const { year, month, day }: DateParts = { year: 2000, month: 1, day: 1, [unit]: value }
    return format.format(new Date(year, month - 1, day, 12))
  }
}
