import { localeStore } from '@/store/locale'
import { padTwo } from '@/utils/format/time'
import { t } from '@/texts'

const kinds: Record<string, [text: string, color: string]> = {
  watch: ['typeWatch', '#F28C28'],
  todo: ['typeTodo', '#7563AE'],
  task: ['typeTodo', '#7563AE'],
  note: ['typeNote', '#A07E47'],
  show: ['typeShow', '#C26FA0'],
  done: ['typeDone', '#94B49F'],
}

/** Label and colours of a calendar event; "done" is for a finished one. */
export function wacalEventStyle(kind: string) {
  const [text, color] = kinds[kind] ?? ['', '#B4A893']
  return { label: text && t(`wacal.${text}`), color }
}

const kindOrder = ['watch', 'todo', 'task', 'note', 'show']
export const preferredWacalCities = ['北京', '上海', '广州', '深圳', '杭州']

function rank(order: string[], value: string): number {
  const place = order.indexOf(value)
  return place < 0 ? order.length : place
}
const cityRank = (city?: string) => rank(preferredWacalCities, (city ?? '').trim().replace(/市$/, ''))

/** Events that need action come first and doll shows last, the big cities first among those. */
export const sortWacalEvents = <Event extends { type?: string; city?: string }>(
  events: readonly Event[],
): Event[] =>
  [...events].sort(
    (a, b) =>
      rank(kindOrder, a.type ?? '') - rank(kindOrder, b.type ?? '') ||
      (a.type === 'show' ? cityRank(a.city) - cityRank(b.city) : 0),
  )

export function sortWacalCities(cities: readonly string[]): string[] {
  const names = cities.map(city => city.trim())
  return cities
    .filter((_, index) => names[index] && names.indexOf(names[index]) === index)
    .sort((a, b) => cityRank(a) - cityRank(b))
}

/** A day as text, with a month index from 0: "2026-01-08". */
export const dateKey = (year: number, month: number, day: number): string =>
  `${year}-${padTwo(month + 1)}-${padTwo(day)}`

const keyOf = (date: Date) => dateKey(date.getFullYear(), date.getMonth(), date.getDate())
export const todayDateKey = (): string => keyOf(new Date())

/** The month counts from 1. */
export function splitDateKey(key: string) {
  const [year, month, day] = key.slice(0, 10).split('-').map(Number)
  return { year, month, day }
}

/**
 * A month, counted from 1, as texts take it: the number if the language writes a sign for "month" after it, else the
 * name, because a bare number says nothing.
 */
export function monthText(month: number, length: 'long' | 'short' = 'long'): string {
  if (t('wacal.monthUnit')) return String(month)
  return new Date(2000, month - 1).toLocaleString(localeStore.state.locale, { month: length })
}

export function addDaysToKey(key: string, days: number): string {
  const { year, month, day } = splitDateKey(key)
  return keyOf(new Date(year, month - 1, day + days))
}

/** The cells of a month whose weeks start on Sunday: null before the 1st, then the days. */
export function monthGrid(year: number, month: number): (number | null)[] {
  const blanks = new Date(year, month, 1).getDay()
  const days = new Date(year, month + 1, 0).getDate()
  return [...Array(blanks).fill(null), ...Array.from({ length: days }, (_, index) => index + 1)]
}
