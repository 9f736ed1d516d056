import { Refusal, type Service } from '../service'

export function wa(service: Service) {
  const today = () => new Date().toDateString()
  const checkedIn = new Map<number, string>()

  service.on('GET /wa/checkin', ({ user }) => ({ checkedIn: checkedIn.get(user.id) === today() }))
  service.on('POST /wa/checkin', ({ user }) => {
    if (checkedIn.get(user.id) === today()) throw new Refusal(55003, '今天已经签到过了')
    checkedIn.set(user.id, today())
    return { amount: 20 }
  })
}
