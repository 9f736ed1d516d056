/*
 * Follows one user's overseas documents from waiting to approved on a fake clock.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { State } from '../state'
import { identityOf, identityStatus, reviewDocuments } from './identity'

afterEach(() => void vi.useRealTimers())

test('overseas documents are approved within a minute, and their owner may then pay', () => {
  // Must come before reviewDocuments sets its 30-second timer, or advancing the clock below would
  // not fire it.
  vi.useFakeTimers()
  const state = new State()
  const scope = { state, user: state.users[1] }
  reviewDocuments(identityOf(scope), 'Mori Aoi')
  expect(identityStatus(scope)).toMatchObject({ verified: false, status: 0, paymentEligible: false })
  vi.advanceTimersByTime(60_000)
  expect(identityStatus(scope)).toMatchObject({
    verified: true,
    regionType: 2,
    realNameMasked: 'M*******',
    ageTier: 'ADULT',
    guardianRequired: false,
    paymentEligible: true,
  })
})
