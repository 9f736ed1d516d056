import type { TileTransaction } from '../../src/api/modules/wa'
import { dateTimeAgo } from '../dates'
import type { Stored } from '../language'
import { sampleUserId, userSlice } from '../state'

/** Every local user starts with these tiles. */
export const sampleBalance = 860

export type LedgerRow = Stored<TileTransaction, 'title' | 'remark'>
export type Movement = Omit<LedgerRow, 'id' | 'balanceAfter' | 'createTime'>

const sampleRound: Movement[] = [
  { type: 'CHAT', amount: -1260, remark: '月见' },
  { type: 'TASK_REWARD', amount: 20 },
  { type: 'GIFT', amount: -200, remark: { zh: '桂花糕', en: 'Osmanthus cake' } },
  { type: 'CHAT', amount: -730, remark: '松烟' },
  { type: 'SHARE_REWARD', amount: 10 },
]

/** Five rounds spend exactly the pack that was bought before them. */
function sampleLedger(): LedgerRow[] {
  const recharge = { type: 'RECHARGE', amount: 10800, payChannel: 'WX' }
  const movements: Movement[] = [...Array.from({ length: 5 }, () => sampleRound).flat(), recharge]
  let balance = sampleBalance
  return movements.map((movement, index) => {
    const createTime = dateTimeAgo((index + 0.3) * 7.1)
    const row = { ...movement, id: movements.length - index, balanceAfter: balance, createTime }
    balance -= movement.amount
    return row
  })
}

/** The wallet's rows, the newest first. */
export const ledgerOf = userSlice(user => (user.id === sampleUserId ? sampleLedger() : []))
