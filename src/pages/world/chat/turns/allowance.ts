import { ApiError } from '@/api/errors'
import { exhaustedQuotaOf } from '@/features/conversation/quota'

/** In whole minutes, at least one. */
export function timeToMidnight(now: Date): { h: number; m: number } {
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1)
  const minutes = Math.max(1, Math.ceil((midnight.getTime() - now.getTime()) / 60_000))
  return { h: Math.floor(minutes / 60), m: minutes % 60 }
}

/** Pictures have their own quota, recognisable only by the error message. */
export const isPictureShortage = (error: unknown): error is ApiError =>
  error instanceof ApiError && exhaustedQuotaOf(error.data?.msg) === 'pictures'
