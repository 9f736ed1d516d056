import { call, listCall, omitEmpty, type Id } from '../call'

/** `todo` is a vault item with a deadline, `task` the user's own to-do, `watch` an entry of the watch list. */
export type WacalEventKind = 'show' | 'note' | 'todo' | 'task' | 'watch'

/** Dates are YYYY-MM-DD. An event has only the fields of its kind. */
export interface WacalEvent {
  type: WacalEventKind
  /** May be missing in a month's reply, which lists the events by day. */
  date?: string
  title?: string

  showId?: Id
  city?: string
  address?: string
  liked?: boolean

  noteId?: Id
  /** The vault doll that a note is about. */
  dollId?: Id | null

  itemId?: Id
  status?: string
  /** Days left to the deadline, negative when overdue. */
  etaDays?: number | null

  taskId?: Id
  done?: boolean
  doneDate?: string

  watchId?: Id
  id?: Id
  kind?: string
  state?: string
}

export interface WacalMonth {
  days?: Record<string, WacalEvent[] | null> | null
  cities?: string[] | null
}

/** By date: the rest days and working weekends that are announced anew each year. */
export type HolidayOverrides = Record<string, { work?: boolean; rest?: boolean; name?: string } | null>

export interface WacalLikedShow {
  showId: Id
  date?: string
  title: string
  city?: string
  address?: string
}

export interface WacalExhibitor {
  id: Id
  name?: string
  booth?: string
  link?: string
  /** An object path or a URL, as is a show's `coverUrl`. */
  logoUrl?: string
}

export interface WacalShowDetail {
  title?: string
  multiDay?: boolean
  showDate?: string
  endDate?: string
  city?: string
  address?: string
  latitude?: number | string | null
  longitude?: number | string | null
  liked?: boolean
  link?: string
  coverUrl?: string
  exhibitors?: WacalExhibitor[] | null
}

export interface TaskDraft {
  date: string
  content: string
}
export interface NoteDraft extends TaskDraft {
  dollId?: Id
}

export const wacal = {
  /** A month such as "2026-03"; a city unless all are wanted. */
  month: call<WacalMonth | null>()('GET /wacal/month', (ym?: string, city?: string) =>
    omitEmpty({ ym, city: city === '全部' ? '' : city }),
  ),
  upcoming: listCall<WacalEvent>()('GET /wacal/upcoming', (limit: number = 3) => ({ limit })),
  holidayConfig: call<HolidayOverrides | null>()('GET /wacal/holidays/config'),

  createNote: call<void, NoteDraft>()('POST /wacal/notes'),
  updateNote: call<void, NoteDraft>()('PUT /wacal/notes/{id}'), // for a later page
  deleteNote: call<void>()('DELETE /wacal/notes/{id}'),
  createTodo: call<void, TaskDraft>()('POST /wacal/todos'),
  completeTodo: call<void>()('POST /wacal/todos/{id}/done'),
  restoreTodo: call<void>()('POST /wacal/todos/{id}/undone'),
  doneTodos: listCall<WacalEvent>()('GET /wacal/todos/done'),
  deleteTodo: call<void>()('DELETE /wacal/todos/{id}'),

  likedShows: listCall<WacalLikedShow>()('GET /wacal/shows/liked'),
  showDetail: call<WacalShowDetail | null>()('GET /wacal/shows/{showId}/detail', (date?: string) =>
    omitEmpty({ date }),
  ),
  likeShow: call<void>()('POST /wacal/shows/{showId}/like'),
  unlikeShow: call<void>()('DELETE /wacal/shows/{showId}/like'),
  signImages: call<Record<string, string> | null>({ isRead: true })(
    'POST /wacal/image/sign',
    (paths: string[]) => ({
      paths,
    }),
  ),
}
