import { allowanceOf } from '../chat/allowance'
import { Refusal, type Service } from '../service'

export function wa(service: Service) {
  const today = () => new Date().toDateString()
  const checkedIn = new Map<number, string>()

  service.on('GET /wa/balance', ({ user }) => {
    const { tiles, tilesUsed } = allowanceOf(user)
    return { balance: tiles, todayUsed: tilesUsed }
  })
  service.on('GET /wa/products', () => [
    { productId: 'tile-6', priceCents: 600, tiles: 600, bonus: 0 },
    { productId: 'tile-30', priceCents: 3000, tiles: 3000, bonus: 300 },
    { productId: 'tile-68', priceCents: 6800, tiles: 6800, bonus: 1000 },
  ])
  service.on('GET /wa/checkin', ({ user }) => ({ checkedIn: checkedIn.get(user.id) === today() }))
  service.on('POST /wa/checkin', ({ user }) => {
    if (checkedIn.get(user.id) === today()) throw new Refusal(55003, '今天已经签到过了')
    checkedIn.set(user.id, today())
    allowanceOf(user).tiles += 20
    return { amount: 20 }
  })
}
