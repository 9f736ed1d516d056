import type { Agent } from '../agents'
import { userSlice, type UserScope } from '../state'

/** A user's free daily quota, and the tiles that pay for anything beyond it. */
export interface Allowance {
  day: string
  /** Characters used today, and the daily limit. */
  used: number
  limit: number
  tiles: number
  tilesUsed: number
  /** Seconds that are left for voice calls today. */
  callSeconds: number
}

const newDay = () => ({ day: new Date().toDateString(), used: 0, tilesUsed: 0, callSeconds: 600 })
const storedAllowanceOf = userSlice<Allowance>(() => ({ ...newDay(), used: 320, limit: 6000, tiles: 860 }))
/** Characters that one tile pays for. */
const charsOfTile = 20

export function allowanceOf(scope: UserScope): Allowance {
  const allowance = storedAllowanceOf(scope)
  if (allowance.day !== newDay().day) Object.assign(allowance, newDay())
  return allowance
}

/** The socket's close reason if the user may not chat any more. */
export function quotaCloseReason(scope: UserScope, agent: Agent, trial: boolean): string | undefined {
  const { used, limit, tiles } = allowanceOf(scope)
  if (used < limit) return undefined
  if (trial) return 'QUOTA_LIMIT'
  if (!agent.tileConsumeEnabled) return 'TILE_REQUIRED'
  return tiles > 0 ? undefined : 'TILE_EMPTY:瓦片余额不足，请充值'
}

export function spend(scope: UserScope, text: string) {
  const allowance = allowanceOf(scope)
  if (allowance.used < allowance.limit) {
    allowance.used += text.length
    return
  }
  const tiles = Math.min(allowance.tiles, Math.ceil(text.length / charsOfTile))
  allowance.tiles -= tiles
  allowance.tilesUsed += tiles
}
