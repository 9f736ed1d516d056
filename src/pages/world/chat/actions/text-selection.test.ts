import { expect, test } from 'vitest'
import { placeToolbar } from './text-selection'

test.each([
  ['in the middle', { left: 150, top: 400, width: 100 }, { left: 92, top: 328 }],
  ['at the right edge', { left: 380, top: 400, width: 10 }, { left: 162, top: 328 }],
  ['at the left edge and the top', { left: 0, top: 30, width: 20 }, { left: 12, top: 12 }],
])('the toolbar for a selection %s stays on screen', (_, words, place) => {
  expect(placeToolbar(words, { left: 0, top: 0, width: 390 })).toEqual(place)
})
