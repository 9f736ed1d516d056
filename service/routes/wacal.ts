import type { Service } from '../service'

export function wacal(service: Service) {
  const date = (inDays: number) => new Date(Date.now() + inDays * 86_400_000).toLocaleDateString('sv-SE')
  const events = () => [
    { id: '9001', type: 'show', title: '冬日娃展', city: '上海', date: date(1) },
    { id: '9002', type: 'task', title: '给月见改裙摆', date: date(3) },
  ]
  service.on('GET /wacal/upcoming', ({ query }) => events().slice(0, Number(query.limit) || 3))
}
