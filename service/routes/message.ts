import { messagesOf } from '../messages/messages'
import { pageOf } from '../paging'
import type { Service } from '../service'

const categories = { murmur: /^murmur_/, comment: /^(murmur_|chat_|agent_chat|agent_score)/ }

export function message(service: Service) {
  service.on('GET /user/messages', call => {
    const { type, category, readStatus } = call.query
    const messages = messagesOf(call).messages.filter(
      message =>
        (!type || type === String(message.type)) &&
        (!readStatus || readStatus === String(message.readStatus)) &&
        (!category || categories[category].test(message.sourceType ?? '')),
    )
    return pageOf(messages, call.query)
  })
  service.on(
    'GET /user/messages/unread-count',
    call => messagesOf(call).messages.filter(({ readStatus }) => readStatus === 0).length,
  )
  service.on('PUT /user/messages/read-all', call => {
    for (const message of messagesOf(call).messages) message.readStatus = 1
  })
  service.on('PUT /user/messages/{id}/read', call => {
    const message = messagesOf(call).messages.find(({ id }) => String(id) === call.params.id)
    if (message) message.readStatus = 1
  })
}
