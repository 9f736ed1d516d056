import { call, type Id } from '../call'

export const comment = {
  access: call()('GET /app/comment/access'),
  list: call()('GET /app/comment/list'),
  replies: call()('GET /app/comment/replies'),
  report: call()('POST /app/comment/report'),
  save: call()('POST /app/comment'),
  remove: call()('POST /app/comment/delete', (id: Id) => ({ id })),
}
