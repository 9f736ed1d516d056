import { ownAgent } from '../agents'
import type { Service } from '../service'

export function foster(service: Service) {
  service.on('GET /app/foster/list/{agentId}', call =>
    ownAgent(call).agentId === '2001'
      ? [{ fosterId: '7001', nickname: '阿迟', status: 1, createDate: '2026-01-02 20:10:00' }]
      : [],
  )
}
