import { readStorage, writeStorage } from '@/platform/storage'
import type { UserInfo } from '@/store/user'

/** A storage key of one user on this device; empty without a user. */
export function perUserGuideKey(prefix: string, user: UserInfo = {}): string {
  const id = String(user.id || user.userId || user.username || '').trim()
  return id && `${prefix}:v1:${encodeURIComponent(id)}`
}

/** Set once the user has finished or skipped the tour of the home page. */
export const homeGuideSeenKey = (user?: UserInfo) => perUserGuideKey('homeGuideSeen', user)
/** Set while the home page should play the tour by itself. */
export const homeGuideAutoPendingKey = (user?: UserInfo) => perUserGuideKey('homeGuideAutoPending', user)

/** True without a user. */
export function isHomeGuideSeen(user?: UserInfo): boolean {
  const key = homeGuideSeenKey(user)
  return !key || !!readStorage(key)
}

/** Called when the first doll is created, so that the home page plays the tour once. */
export function markHomeGuideAutoPending(user?: UserInfo) {
  if (!isHomeGuideSeen(user)) writeStorage(homeGuideAutoPendingKey(user), true)
}
