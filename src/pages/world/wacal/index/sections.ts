import type { GrowthCalendarDay } from '@/api/modules/growth'
import type { WacalEvent } from '@/api/modules/wacal'
import { addDaysToKey, sortWacalEvents } from '@/features/calendar/calendar'
import type { Scope } from './filters'

export type GrowthDays = Record<string, GrowthCalendarDay>

/** One date of the lower panel. */
export interface DaySection {
  date: string
  growth?: GrowthCalendarDay
  events: WacalEvent[]
}

/** The same for an event in the month's reply and in the upcoming list. A show has one for each of its days. */
export function wacalEventKey({ type, date, title, ...ids }: WacalEvent): string {
  if (type === 'note') return `note:${ids.noteId}`
  const id = { show: ids.showId, todo: ids.itemId, task: ids.taskId, watch: ids.watchId ?? ids.id }[type]
  return `${type}:${id ?? title}:${date}`
}

export const eventsOn = (date: string, events: WacalEvent[]) =>
  sortWacalEvents(events.filter(event => event.date === date))

export const hasContent = ({ growth, events }: DaySection) =>
  !!(events.length || growth?.snapshots?.length || growth?.milestones?.length)

const datesOf = (events: WacalEvent[]) => events.flatMap(({ date }) => date || [])

/** From today to the scope's last day, which is included. The user's own to-dos stay however late they are. */
export function agendaSections(
  events: WacalEvent[],
  growthDays: GrowthDays,
  today: string,
  scope: Scope,
): DaySection[] {
  const lastDay = scope === 'all' ? undefined : addDaysToKey(today, scope === 'week' ? 7 : 30)
  const coming = new Map<string, WacalEvent>()
  for (const event of events) {
    const key = wacalEventKey(event)
    if (event.date && (event.date >= today || event.type === 'task') && !coming.has(key))
      coming.set(key, event)
  }
  const listed = [...coming.values()]
  return [...new Set([...datesOf(listed), ...Object.keys(growthDays).filter(date => date >= today)])]
    .filter(date => !lastDay || date <= lastDay)
    .sort()
    .map(date => ({ date, growth: growthDays[date], events: eventsOn(date, listed) }))
    .filter(hasContent)
}

/** By each to-do's own date, not the day on which it was finished; the newest first. */
export const doneSections = (events: WacalEvent[]): DaySection[] =>
  [...new Set(datesOf(events))]
    .sort()
    .reverse()
    .map(date => ({ date, events: events.filter(event => event.date === date) }))
