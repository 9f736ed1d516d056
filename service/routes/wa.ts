import { allowanceOf } from '../chat/allowance'
import { Refusal, type Service } from '../service'
import { userSlice } from '../state'

export const checkinOf = userSlice(() => ({ lastDay: '' }))

const today = () => new Date().toDateString()

export function wa(service: Service) {
  service.on('GET /wa/balance', call => {
    const { tiles, tilesUsed } = allowanceOf(call)
    return { balance: tiles, todayUsed: tilesUsed }
  })
  service.on('GET /wa/products', () => [
    { productId: 'tile-6', priceCents: 600, tiles: 600, bonus: 0 },
    { productId: 'tile-30', priceCents: 3000, tiles: 3000, bonus: 300 },
    { productId: 'tile-68', priceCents: 6800, tiles: 6800, bonus: 1000 },
  ])
  service.on('GET /wa/checkin', call => ({ checkedIn: checkinOf(call).lastDay === today() }))
  service.on('POST /wa/checkin', call => {
    if (checkinOf(call).lastDay === today()) throw new Refusal(55003, '今天已经签到过了')
    checkinOf(call).lastDay = today()
    allowanceOf(call).tiles += 20
    return { amount: 20 }
  })
}
