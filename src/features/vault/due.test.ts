/*
 * Checks the count of items due soon against a fixed clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { countDueSoonItems } from './due'

// The hour matters: days run from midnight, so 12 January is 4 days off, while from 15:00 it would
// round down to 3 and be counted.
beforeEach(() => void vi.setSystemTime(new Date(2026, 0, 8, 15)))
afterEach(() => void vi.useRealTimers())

test('items on their way count from three days before their deadline on', () => {
  const items = [
    { status: 'tail', etaDays: -2 },
    { status: 'make', etaDays: 3 },
    { status: 'make', making: { etaDate: '2026/01/11' } },
    { status: 'make', making: { etaDate: '2026/01/12' } },
    { status: 'make', making: { etaDate: '' } },
    { status: 'ship', etaDays: 4 },
    { status: 'own', etaDays: 0 },
    { status: 'post', etaDays: null },
  ]
  expect(countDueSoonItems(items)).toBe(3)
})
