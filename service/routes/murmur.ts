import type { Service } from '../service'

export function murmur(service: Service) {
  service.on('GET /app/murmur/unread-count', () => 2)
}
