import { allowanceOf, moveTiles } from '../chat/allowance'
import { dayFromNow } from '../dates'
import { pageOf } from '../paging'
import { tilePacks } from '../payment/goods'
import { ledgerOf, type LedgerRow } from '../payment/ledger'
import { benefitsOf } from '../payment/membership'
import { findTask, submitTask, tasksOf } from '../payment/tasks'
import { Refusal, type Service } from '../service'
import { userSlice, type UserScope } from '../state'

export const checkinOf = userSlice(() => ({ lastDay: '', amount: 0 }))
const checkinReward = 20

function checkinStatus(scope: UserScope) {
  const { lastDay, amount } = checkinOf(scope)
  const checkedIn = lastDay === dayFromNow(0)
  const multiplier = benefitsOf(scope).checkinTileMultiplier
  return { checkedIn, amount: checkedIn ? amount : 0, multiplier, balance: allowanceOf(scope).tiles }
}

/** The tiles of the matching rows since a month or day, given as the beginning of a time text. */
const sumSince = (scope: UserScope, start: string, matches: (row: LedgerRow) => boolean) =>
  ledgerOf(scope)
    .filter(row => (row.createTime ?? '') >= start && matches(row))
    .reduce((sum, { amount }) => sum + Math.abs(amount), 0)

export function wa(service: Service) {
  service.on('GET /wa/balance', call => {
    const { tiles, tilesUsed } = allowanceOf(call)
    const month = dayFromNow(0).slice(0, 7)
    return {
      balance: tiles,
      todayUsed: tilesUsed,
      monthIn: sumSince(call, month, row => row.type === 'RECHARGE'),
      monthOut: sumSince(call, month, row => row.amount < 0),
    }
  })
  service.on('GET /wa/products', () => tilePacks)
  service.on('GET /wa/transactions', call => {
    const { type } = call.query
    return pageOf(
      ledgerOf(call).filter(row => !type || row.type === type),
      call.query,
    )
  })

  service.on('GET /wa/checkin', checkinStatus)
  service.on('POST /wa/checkin', call => {
    const { checkedIn, multiplier } = checkinStatus(call)
    if (checkedIn) throw new Refusal(400, { zh: '今天已经签到过了', en: 'You have already checked in today' })
    const amount = checkinReward * multiplier
    Object.assign(checkinOf(call), { lastDay: dayFromNow(0), amount })
    const title = { zh: '每日签到', en: 'Daily check-in' }
    moveTiles(call, { type: 'TASK_REWARD', title, amount })
    return checkinStatus(call)
  })

  service.on('GET /wa/tasks', call => tasksOf(call).tasks)
  service.on('GET /wa/tasks/share-reward', call => {
    const earnedSince = (start: string) => sumSince(call, start, row => row.type === 'SHARE_REWARD')
    const todayAmount = earnedSince(dayFromNow(0))
    return { todayAmount, dailyCap: 30, todayCount: todayAmount / 10, totalAmount: earnedSince('') }
  })
  service.on('GET /wa/tasks/completed', call => pageOf(tasksOf(call).completed, call.query))
  service.on('GET /wa/tasks/{taskId}', call => findTask(call, call.params.taskId))
  service.on('POST /wa/tasks/file', ({ body }) => service.keepUpload(body.file, 'task'))
  service.on('POST /wa/tasks/{taskId}/submission', call => submitTask(call, call.params.taskId, call.body))
}
