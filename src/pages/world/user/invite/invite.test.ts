import { expect, test } from 'vitest'
import { inviteProgress } from './invite'

test.each([
  { thresholds: [5, 10, 30], validCount: 3, expected: [5, 10, 2] },
  { thresholds: [5, 10, 30], validCount: 0, expected: [1, 5, 1] },
  { thresholds: [1, 5], validCount: 0, expected: [1, 5, 1] },
  { thresholds: [5, 10, 30], validCount: 10, expected: [30, undefined, 20] },
  { thresholds: [5, 10, 30], validCount: 30, expected: [30, undefined, 0] },
  { thresholds: [], validCount: 0, expected: [1, undefined, 1] },
])('$validCount friends with the tiers $thresholds', ({ thresholds, validCount, expected }) => {
  const tiers = thresholds.map(threshold => ({ threshold }))
  const { curTier, nextTier, curRemain } = inviteProgress({ tiers, validCount })
  expect([curTier.threshold, nextTier?.threshold, curRemain]).toEqual(expected)
})
