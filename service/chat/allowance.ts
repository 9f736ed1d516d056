import type { Agent } from '../agents'
import { dateTimeOf } from '../dates'
import { benefitsOf } from '../payment/membership'
import { ledgerOf, sampleBalance, type Movement } from '../payment/ledger'
import { userSlice, type UserScope } from '../state'

/** A user's free daily quota, and the tiles that pay for anything beyond it. */
export interface Allowance {
  day: string
  /** Characters used today, and the daily limit. */
  used: number
  limit: number
  /** Pictures sent today. */
  pictures: number
  /** The balance; `moveTiles` changes it. */
  tiles: number
  tilesUsed: number
  /** Seconds that are left for voice calls today. */
  callSeconds: number
}

const newDay = () => ({
  day: new Date().toDateString(),
  used: 0,
  pictures: 0,
  tilesUsed: 0,
  callSeconds: 600,
})
const storedAllowanceOf = userSlice<Allowance>(() => ({
  ...newDay(),
  used: 320,
  limit: 0,
  tiles: sampleBalance,
}))

export function allowanceOf(scope: UserScope): Allowance {
  const allowance = storedAllowanceOf(scope)
  if (allowance.day !== newDay().day) Object.assign(allowance, newDay())
  allowance.limit = benefitsOf(scope).dailyChatCharLimit
  return allowance
}

/** Credits tiles, or spends them if the amount is negative, and adds the row to the wallet. */
export function moveTiles(scope: UserScope, row: Movement) {
  const allowance = allowanceOf(scope)
  const ledger = ledgerOf(scope)
  allowance.tiles += row.amount
  allowance.tilesUsed += Math.max(0, -row.amount)
  ledger.unshift({
    ...row,
    id: ledger.length + 1,
    balanceAfter: allowance.tiles,
    createTime: dateTimeOf(Date.now()),
  })
}

/** The socket's close reason if the user may not chat any more. */
export function quotaCloseReason(scope: UserScope, agent: Agent, trial: boolean): string | undefined {
  const { used, limit, tiles } = allowanceOf(scope)
  if (used < limit) return undefined
  if (trial) return 'QUOTA_LIMIT'
  if (!agent.tileConsumeEnabled) return 'TILE_REQUIRED'
  return tiles > 0 ? undefined : 'TILE_EMPTY'
}

/** The answer to the last free message is free, too, unless tiles may be spent. */
export function spend(scope: UserScope, text: string, maySpendTiles = false) {
  const allowance = allowanceOf(scope)
  if (allowance.used < allowance.limit) {
    allowance.used += text.length
    return
  }
  const tiles = maySpendTiles ? Math.min(allowance.tiles, text.length) : 0
  if (tiles) moveTiles(scope, { type: 'CHAT', amount: -tiles })
}
