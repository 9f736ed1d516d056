import type { Service } from '../service'

export function appChat(service: Service) {
  service.onSocket('/app/chat/ws', call => service.chat.open(call))
}
