/*
 * Runs draft orders through the summary and compares only the fields each case names, from an
 * empty draft up to one with ordered parts.
 */
import { expect, test } from 'vitest'
import { summarizeOrder } from './order-summary'

const components = [{ name: '素体', price: 29800 }]

// A price of 0 must print as 0.00, since only a lacking price gives dashes.
test.each([
  ['nothing', {}, undefined, { total: '--', matchCode: '', picture: '', parts: [] }],
  [
    'a free design with an older code',
    { totalPrice: 0, password: 'A1' },
    undefined,
    { total: '0.00', matchCode: 'A1' },
  ],
  ['an empty snapshot', { components }, [], { parts: [['素体', '298.00']] }],
  ['a snapshot', { components }, [{ componentName: '星河', price: 46.8 }], { parts: [['星河', '46.80']] }],
])('summarises %s', (_, draft, ordered, expected) => {
  expect(summarizeOrder(draft, ordered)).toMatchObject(expected)
})
