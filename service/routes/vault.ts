import type { Service } from '../service'

export function vault(service: Service) {
  const items = [
    { id: '8001', name: '雪见素体 1/3', category: '娃体', status: 'own', fullFen: 428000, fullPaid: true },
    { id: '8002', name: '冬夜礼裙', category: '娃衣', status: 'tail', etaDays: 2, balanceFen: 62000 },
    { id: '8003', name: '琥珀玻璃眼 14mm', category: '眼珠', status: 'make', etaDays: 16, fullFen: 38000 },
  ]
  service.on('GET /vault/items', () => items)
}
