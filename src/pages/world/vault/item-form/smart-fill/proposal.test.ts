import { expect, test } from 'vitest'
import { cleanAmounts } from './proposal'

test.each([
  ['1,200', '1200'],
  ['500元', '500'],
  [99.5, '99.5'],
  [null, ''],
])('the proposed amount %j fills in as "%s"', (proposed, filled) => {
  expect(cleanAmounts({ deposit: proposed, artist: '1,200' })).toEqual({ deposit: filled, artist: '1,200' })
})
