import type { Service } from '../service'

export function message(service: Service) {
  service.on('GET /user/messages/unread-count', () => 3)
}
