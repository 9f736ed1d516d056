import { call } from '../call'

export const wacal = {
  month: call()('GET /wacal/month', (ym?: any, city?: any) => ({ ym, city })),
  upcoming: call()('GET /wacal/upcoming', (limit: string | number) => ({ limit })),
  createNote: call()('POST /wacal/notes'),
  deleteNote: call()('DELETE /wacal/notes/{id}'),
  createTodo: call()('POST /wacal/todos'),
  completeTodo: call()('POST /wacal/todos/{id}/done'),
  restoreTodo: call()('POST /wacal/todos/{id}/undone'),
  doneTodos: call()('GET /wacal/todos/done'),
  deleteTodo: call()('DELETE /wacal/todos/{id}'),
  likedShows: call()('GET /wacal/shows/liked'),
  showDetail: call()('GET /wacal/shows/{showId}/detail', (date?: any) => ({ date })),
  holidayConfig: call()('GET /wacal/holidays/config'),
  likeShow: call()('POST /wacal/shows/{showId}/like'),
  unlikeShow: call()('DELETE /wacal/shows/{showId}/like'),
}
