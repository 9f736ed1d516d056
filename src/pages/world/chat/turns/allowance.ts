import { ApiError } from '@/api/http'

/** A day's free characters of chat. */
interface MemberUsage {
  dailyChatCharLimit?: number | null
  dailyChatCharUsed?: number | null
}

/** What is left of the day, in whole percent; without a limit nothing is ever used up. */
export function percentLeft({ dailyChatCharLimit, dailyChatCharUsed }: MemberUsage): number {
  const limit = Number(dailyChatCharLimit)
  if (!(limit > 0)) return 100
  const used = Math.max(0, Number(dailyChatCharUsed) || 0)
  return Math.max(0, Math.ceil(((limit - used) * 100) / limit))
}

/** How long the day still lasts, in whole minutes, at least one. */
export function timeToMidnight(now: Date): { h: number; m: number } {
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
  const minutes = Math.max(1, Math.ceil((midnight.getTime() - now.getTime()) / 60_000))
  return { h: Math.floor(minutes / 60), m: minutes % 60 }
}

/**
 * Why the service carries a chat on no longer: the free characters are used up and tiles may not be spent, there
 * are no tiles to spend, or nothing but another day helps. The socket closes with these very words.
 */
export type Shortage = 'TILE_REQUIRED' | 'TILE_EMPTY' | 'QUOTA_LIMIT'

/** The shortage that a refused call speaks of; only its words tell of the last kind. */
export function shortageOf(error: unknown): Shortage | undefined {
  if (!(error instanceof ApiError)) return undefined
  const known = { 55001: 'TILE_REQUIRED', 55002: 'TILE_EMPTY' } as const
  return known[error.code as keyof typeof known] ?? (speaksOfLimit(error) ? 'QUOTA_LIMIT' : undefined)
}

const speaksOfLimit = ({ data }: ApiError) => /上限|用量|额度|quota|limit/i.test(data?.msg ?? '')

/** Pictures have an allowance of their own, that only the words of a refusal tell of. */
export const isPictureShortage = (error: unknown): error is ApiError =>
  error instanceof ApiError && speaksOfLimit(error) && /发图|图片|image/i.test(error.data?.msg ?? '')
