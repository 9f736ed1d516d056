import type { TaskDraft, WacalEvent } from '../../src/api/modules/wacal'
import { eventsOf, isLiked, taskEvent } from '../calendar/events'
import { announcementsOf, calendarOf } from '../calendar/store'
import { dayFromNow } from '../dates'
import { byId, remove } from '../records'
import { Refusal, type Call, type Service } from '../service'
import { signPaths } from '../vault/sign'

function days(service: Service) {
  service.on('GET /wacal/month', call => {
    const { ym = dayFromNow(0).slice(0, 7), city } = call.query
    const events = eventsOf(call).filter(({ date }) => date.startsWith(ym))
    const days: Record<string, WacalEvent[]> = {}
    for (const event of events)
      if (!city || event.type !== 'show' || event.city === city) (days[event.date] ??= []).push(event)
    return { days, cities: [...new Set(events.flatMap(event => event.city ?? []))] }
  })
  service.on('GET /wacal/upcoming', call =>
    eventsOf(call)
      .filter(({ type, date }) => type === 'task' || date >= dayFromNow(0))
      .slice(0, Number(call.query.limit) || 3),
  )
  service.on('GET /wacal/holidays/config', call => announcementsOf(call).holidays)
}

function toEntry<Draft extends TaskDraft>(call: Call, draft: Draft) {
  if (!draft.content?.trim()) throw new Refusal(400, { zh: '内容不能为空', en: 'Write something first' })
  if (!/^\d{4}-\d\d-\d\d$/.test(draft.date))
    throw new Refusal(400, { zh: '日期格式不正确', en: 'Invalid date' })
  return { ...draft, id: ++calendarOf(call).lastId }
}

function notesAndTasks(service: Service) {
  const taskOf = (call: Call) => byId(calendarOf(call).tasks, call.params.id)

  service.on('POST /wacal/notes', call => void calendarOf(call).notes.push(toEntry(call, call.body)))
  service.on('DELETE /wacal/notes/{id}', call => remove(calendarOf(call).notes, call.params.id))
  service.on('POST /wacal/todos', call => void calendarOf(call).tasks.push(toEntry(call, call.body)))
  service.on('DELETE /wacal/todos/{id}', call => remove(calendarOf(call).tasks, call.params.id))
  service.on('POST /wacal/todos/{id}/done', call => void (taskOf(call).doneDate ??= dayFromNow(0)))
  service.on('POST /wacal/todos/{id}/undone', call => void delete taskOf(call).doneDate)
  service.on('GET /wacal/todos/done', call =>
    calendarOf(call)
      .tasks.filter(task => task.doneDate)
      .map(taskEvent),
  )
}

function shows(service: Service) {
  const showOf = (call: Call) => byId(announcementsOf(call).shows, call.params.showId)

  function setLiked(call: Call, liked: boolean) {
    const { id } = showOf(call)
    const others = calendarOf(call).likedShowIds.filter(other => other !== id)
    calendarOf(call).likedShowIds = liked ? [...others, id] : others
  }

  service.on('GET /wacal/shows/liked', call =>
    announcementsOf(call)
      .shows.filter(show => isLiked(call, show))
      .map(({ id: showId, showDate: date, title, city, address }) => ({ showId, date, title, city, address }))
      .sort((a, b) => a.date.localeCompare(b.date)),
  )
  service.on('GET /wacal/shows/{showId}/detail', call => {
    const show = showOf(call)
    return { ...show, multiDay: (show.endDate ?? '') > show.showDate, liked: isLiked(call, show) }
  })
  service.on('POST /wacal/shows/{showId}/like', call => setLiked(call, true))
  service.on('DELETE /wacal/shows/{showId}/like', call => setLiked(call, false))
  service.on('POST /wacal/image/sign', call => signPaths(call, call.body.paths))
}

export function wacal(service: Service) {
  days(service)
  notesAndTasks(service)
  shows(service)
}
