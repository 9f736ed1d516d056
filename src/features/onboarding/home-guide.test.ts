/*
 * Follows one user's stored tour flags, each step relying on the earlier writes.
 */
import { expect, test } from 'vitest'
import { readStorage, writeStorage } from '@/platform/storage'
import {
  homeGuideAutoPendingKey,
  homeGuideSeenKey,
  isHomeGuideSeen,
  markHomeGuideAutoPending,
} from './home-guide'

test('the tour is pending once per user, and never without a user', () => {
  const user = { id: 'a:b' }
  expect(homeGuideSeenKey(user)).toBe('homeGuideSeen:v1:a%3Ab')
  markHomeGuideAutoPending(user)
  expect(readStorage(homeGuideAutoPendingKey(user))).toBe(true)
  writeStorage(homeGuideSeenKey(user), true)
  writeStorage(homeGuideAutoPendingKey(user), false)
  // The seen flag stops this call from setting the pending flag again.
  markHomeGuideAutoPending(user)
  expect(readStorage(homeGuideAutoPendingKey(user))).toBe(false)
  // A blank name gives an empty key, which counts as seen.
  expect(isHomeGuideSeen({ username: ' ' })).toBe(true)
})
