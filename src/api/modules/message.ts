import { call } from '../call'

export const message = {
  getList: call()('GET /user/messages'),
  getUnreadCount: call<number>()('GET /user/messages/unread-count'),
  markRead: call()('PUT /user/messages/{id}/read'),
  markAllRead: call()('PUT /user/messages/read-all'),
}
