import { ApiError } from '@/api/errors'
import { exhaustedQuotaOf } from '@/features/conversation/quota'

/** In whole minutes, at least one. */
export function timeToMidnight(now: Date): { h: number; m: number } {
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
  const minutes = Math.max(1, Math.ceil((midnight.getTime() - now.getTime()) / 60_000))
  return { h: Math.floor(minutes / 60), m: minutes % 60 }
}

/**
 * Why the service blocks the chat: tile spending is off, there are no tiles, or the daily limit is reached. These are
 * also the socket's close reasons.
 */
export type Shortage = 'TILE_REQUIRED' | 'TILE_EMPTY' | 'QUOTA_LIMIT'

/** The shortage in a request's error; QUOTA_LIMIT is recognisable only by the message. */
export function shortageOf(error: unknown): Shortage | undefined {
  if (!(error instanceof ApiError)) return undefined
  const known = { 55001: 'TILE_REQUIRED', 55002: 'TILE_EMPTY' } as const
  return (
    known[error.code as keyof typeof known] ?? (exhaustedQuotaOf(error.data?.msg) ? 'QUOTA_LIMIT' : undefined)
  )
}

/** Pictures have their own quota, recognisable only by the error message. */
export const isPictureShortage = (error: unknown): error is ApiError =>
  error instanceof ApiError && exhaustedQuotaOf(error.data?.msg) === 'pictures'
