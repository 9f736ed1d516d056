/*
 * Checks the size and place of the highlighted hole and of its card.
 */
import { expect, test } from 'vitest'
import { guideCardPlace, guideHole } from './hole'

const rect = (left: number, top: number, width: number, height: number) => ({ left, top, width, height })

// A margin of 6 makes 40 into 52, and 8 into 20, whose half caps the radius at 10.
test.each([
  ['at the edge', rect(2, 3, 40, 40), 'circle', { ...rect(0, 0, 52, 52), radius: 26 }],
  ['a flat bar', rect(20, 100, 300, 8), 'rect', { ...rect(14, 94, 312, 20), radius: 10 }],
  ['a card', rect(20, 100, 300, 90), undefined, { ...rect(14, 94, 312, 102), radius: 20 }],
  ['not laid out', rect(20, 100, 300, 0), 'rect', undefined],
  ['none', undefined, undefined, undefined],
])('the hole of an anchor %s', (_, anchor, shape, expected) => {
  expect(guideHole(anchor, shape)).toEqual(expected)
})

// With a height of 800: 400 + 52 + 14 = 466, 800 - 401 + 14 = 413, and -26 is raised to 16.
test.each([
  ['at half the height', 400, { top: 466 }],
  ['below half the height', 401, { bottom: 413 }],
  ['under the edge', 840, { bottom: 16 }],
])('the card of a hole %s', (_, top, place) => {
  expect(guideCardPlace({ ...rect(10, top, 52, 52), radius: 20 }, 800)).toEqual(place)
})
