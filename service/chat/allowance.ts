import type { Agent } from '../agents'
import type { User } from '../state'

/** What a user may say and hear for nothing in a day, and the tiles that carry on after it. */
export interface Allowance {
  day: string
  /** Characters used today, and how many there are. */
  used: number
  limit: number
  tiles: number
  tilesUsed: number
  /** Seconds that are left for voice calls today. */
  callSeconds: number
}

const allowances = new WeakMap<User, Allowance>()
/** Characters that one tile pays for. */
const charsOfTile = 20

export function allowanceOf(user: User): Allowance {
  const fresh = { day: new Date().toDateString(), used: 0, tilesUsed: 0, callSeconds: 600 }
  const allowance = allowances.get(user) ?? { ...fresh, used: 320, limit: 6000, tiles: 860 }
  if (allowance.day !== fresh.day) Object.assign(allowance, fresh)
  allowances.set(user, allowance)
  return allowance
}

/** Why the service says no more, as the reason that closes the line. */
export function refusal(user: User, agent: Agent, trial: boolean): string | undefined {
  const { used, limit, tiles } = allowanceOf(user)
  if (used < limit) return undefined
  if (trial) return 'QUOTA_LIMIT'
  if (!agent.tileConsumeEnabled) return 'TILE_REQUIRED'
  return tiles > 0 ? undefined : 'TILE_EMPTY:瓦片余额不足，请充值'
}

export function spend(user: User, text: string) {
  const allowance = allowanceOf(user)
  if (allowance.used < allowance.limit) {
    allowance.used += text.length
    return
  }
  const tiles = Math.min(allowance.tiles, Math.ceil(text.length / charsOfTile))
  allowance.tiles -= tiles
  allowance.tilesUsed += tiles
}
