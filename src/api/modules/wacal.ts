import { call, omitEmpty } from '../call'

export interface UpcomingEvent {
  id: string
  type: string
  title: string
  city?: string
  date: string
}

export const wacal = {
  /** A month such as "2026-03"; a city unless all are wanted. */
  month: call()('GET /wacal/month', (ym?: string, city?: string) =>
    omitEmpty({ ym, city: city === '全部' ? '' : city }),
  ),
  upcoming: call<UpcomingEvent[] | null>()('GET /wacal/upcoming', (limit: number = 3) => ({ limit })),
  holidayConfig: call()('GET /wacal/holidays/config'),

  createNote: call()('POST /wacal/notes'),
  updateNote: call()('PUT /wacal/notes/{id}'),
  deleteNote: call()('DELETE /wacal/notes/{id}'),
  createTodo: call()('POST /wacal/todos'),
  completeTodo: call()('POST /wacal/todos/{id}/done'),
  restoreTodo: call()('POST /wacal/todos/{id}/undone'),
  doneTodos: call()('GET /wacal/todos/done'),
  deleteTodo: call()('DELETE /wacal/todos/{id}'),

  likedShows: call()('GET /wacal/shows/liked'),
  showDetail: call()('GET /wacal/shows/{showId}/detail', (date?: string) => omitEmpty({ date })),
  likeShow: call()('POST /wacal/shows/{showId}/like'),
  unlikeShow: call()('DELETE /wacal/shows/{showId}/like'),
  signImages: call<Record<string, string>>()('POST /wacal/image/sign', (paths: string[]) => ({ paths })),
}
