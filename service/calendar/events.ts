/*
 * Gathers shows, notes, item deadlines, watched items and open to-dos into one calendar list. Each
 * source has a step that turns its records into events with a type and a date, and eventsOf joins
 * and sorts them. The sort compares text, so dates must be written year first, with dashes and
 * leading zeros.
 */
import type { WacalEvent } from '../../src/api/modules/wacal'
import { daysUntil } from '../dates'
import type { Call } from '../service'
import { vaultOf } from '../vault/store'
import { announcementsOf, calendarOf, type Show, type Task } from './store'

type DatedEvent = WacalEvent & { date: string }

export const isLiked = (call: Call, show: Show) => calendarOf(call).likedShowIds.includes(show.id)

/**
 * Without an end date a show lasts one day. Parsing a plain date and toISOString both use UTC, so
 * steps of 24 hours meet each day once, whatever the local clock changes.
 */
function daysOf({ showDate, endDate = showDate }: Show): string[] {
  const days = []
  for (let time = Date.parse(showDate); time <= Date.parse(endDate); time += 86_400_000)
    days.push(new Date(time).toISOString().slice(0, 10))
  return days
}

const showEvents = (call: Call) =>
  announcementsOf(call).shows.flatMap(show => {
    const { id: showId, title, city, address } = show
    const liked = isLiked(call, show)
    return daysOf(show).map((date): DatedEvent => ({
      type: 'show',
      date,
      title,
      showId,
      city,
      address,
      liked,
    }))
  })

const deadlineEvents = (call: Call) =>
  vaultOf(call).items.flatMap(({ id: itemId, name, status, etaDate, making }): DatedEvent[] => {
    // The item's own date wins; the one under making counts only while the status is make. Slashes
    // become dashes to match the other events.
    const date = (etaDate || (status === 'make' && making?.etaDate) || '').replaceAll('/', '-')
    if (!date || !['ship', 'make', 'post', 'tail'].includes(status)) return []
    return [{ type: 'todo', date, title: name ?? '', itemId, status, etaDays: daysUntil(date) }]
  })

/**
 * Entries without an expected date give no event; of a longer text only the day is kept.
 */
const watchEvents = (call: Call) =>
  vaultOf(call).watchlist.flatMap(({ id: watchId, name, kind, state, expectDate }): DatedEvent[] =>
    expectDate
      ? [
          {
            type: 'watch',
            date: expectDate.slice(0, 10),
            title: name ?? '',
            watchId,
            kind: kind ?? '',
            state: state ?? '',
          },
        ]
      : [],
  )

const noteEvents = (call: Call) =>
  calendarOf(call).notes.map(({ id: noteId, date, content: title, dollId }): DatedEvent => ({
    type: 'note',
    date,
    title,
    noteId,
    dollId,
  }))

/**
 * Accepts finished tasks too, since eventsOf does the filtering.
 */
export const taskEvent = ({ id: taskId, date, content: title, doneDate }: Task): DatedEvent => ({
  type: 'task',
  date,
  title,
  taskId,
  etaDays: daysUntil(date),
  done: !!doneDate,
  doneDate,
})

/** All of the user's events by date, without the finished to-dos. */
export const eventsOf = (call: Call): DatedEvent[] =>
  [
    ...showEvents(call),
    ...noteEvents(call),
    ...deadlineEvents(call),
    ...watchEvents(call),
    ...calendarOf(call)
      .tasks.filter(task => !task.doneDate)
      .map(taskEvent),
  ].sort((a, b) => a.date.localeCompare(b.date))
