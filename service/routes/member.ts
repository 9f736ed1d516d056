import { allowanceOf } from '../chat/allowance'
import type { Service } from '../service'

export function member(service: Service) {
  service.on('GET /member/info', () => ({ member: false }))
  service.on('GET /member/usage', call => {
    const { limit, used } = allowanceOf(call)
    return { dailyChatCharLimit: limit, dailyChatCharUsed: used }
  })
}
