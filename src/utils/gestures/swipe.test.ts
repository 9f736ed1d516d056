import { expect, test } from 'vitest'
import { detectSwipeAxis, resistSwipeOffset, settleSwipeIndex } from './swipe'

const strip = { viewportWidth: 375, itemCount: 3 }

test.each([
  [7, -7, ''],
  [13, 10, 'x'],
  [12, 10, 'y'],
  [-9, NaN, 'x'],
])('a move by %d, %d follows the axis "%s"', (deltaX, deltaY, axis) => {
  expect(detectSwipeAxis({ deltaX, deltaY })).toBe(axis)
})

test.each([
  [0, 100, 28],
  [0, -100, -100],
  [2, -100, -28],
  [1, 500, 375],
  [1, NaN, 0],
  [0.5, 100, 0],
])('on page %d a drag by %d moves the strip by %d', (currentIndex, deltaX, offset) => {
  expect(resistSwipeOffset({ ...strip, currentIndex, deltaX })).toBe(offset)
})

test.each([
  [0, -100, 0, 1],
  [0, -50, -0.5, 1],
  [0, -50, 0, -1],
  [0, -50, 0.5, -1],
  [0, -7, -2, -1],
  [0, 200, 2, -1],
  [2, -200, -2, -1],
  [2, 94, NaN, 1],
])(
  'on page %d, released at %d with velocity %d, it settles on %d',
  (currentIndex, offset, velocity, index) => {
    expect(settleSwipeIndex({ ...strip, currentIndex, offset, velocity })).toBe(index)
  },
)
