import { dayFromNow } from '../dates'
import type { Service } from '../service'

export function wacal(service: Service) {
  const events = () => [
    { id: '9001', type: 'show', title: '冬日娃展', city: '上海', date: dayFromNow(1) },
    { id: '9002', type: 'task', title: '给月见改裙摆', date: dayFromNow(3) },
  ]
  service.on('GET /wacal/upcoming', ({ query }) => events().slice(0, Number(query.limit) || 3))
}
