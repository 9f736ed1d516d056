import { allowanceOf } from '../chat/allowance'
import type { Service } from '../service'

export function member(service: Service) {
  service.on('GET /member/info', () => ({ member: false }))
  service.on('GET /member/usage', ({ user }) => {
    const { limit, used } = allowanceOf(user)
    return { dailyChatCharLimit: limit, dailyChatCharUsed: used }
  })
}
