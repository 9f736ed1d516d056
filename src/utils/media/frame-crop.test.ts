import { expect, test } from 'vitest'
import { croppedPart, keepCovered } from './frame-crop'

const frame = { width: 153, height: 272 }
const landscape = { width: 4000, height: 3000 }

test.each([
  [
    'a landscape picture moves sideways only',
    landscape,
    { x: 500, y: 500, scale: 1 },
    { x: 104.83, y: 0, scale: 1 },
  ],
  ['also the other way', landscape, { x: -500, y: -1, scale: 1 }, { x: -104.83, y: 0, scale: 1 }],
  ['a small move stays', landscape, { x: -12, y: 0, scale: 1 }, { x: -12, y: 0, scale: 1 }],
  [
    'one of the frame’s own form does not move',
    { width: 153, height: 272 },
    { x: 9, y: 9, scale: 1 },
    { x: 0, y: 0 },
  ],
  ['enlarged it moves both ways', landscape, { x: 0, y: 999, scale: 2 }, { x: 0, y: 136 }],
  ['it covers the frame at least', landscape, { x: 300, y: 90, scale: 0.5 }, { x: 104.83, y: 0, scale: 1 }],
  ['and is enlarged four times at most', landscape, { x: 0, y: 0, scale: 9 }, { scale: 4 }],
])('%s', (_, picture, wanted, expected) => {
  const near = Object.entries(expected).map(([name, value]) => [name, expect.closeTo(value, 2)])
  expect(keepCovered(wanted, picture, frame)).toMatchObject(Object.fromEntries(near))
})

test('the frame shows the part of the picture that lies under it', () => {
  const middle = croppedPart({ x: 0, y: 0, scale: 1 }, landscape, frame)
  expect(middle).toEqual({
    x: expect.closeTo(1156.25, 1),
    y: 0,
    width: expect.closeTo(1687.5, 1),
    height: 3000,
  })
  // Drawn to the right, the picture shows what lies further left.
  const corner = croppedPart(keepCovered({ x: 999, y: 999, scale: 2 }, landscape, frame), landscape, frame)
  expect(corner).toEqual({ x: 0, y: 0, width: expect.closeTo(843.75, 1), height: 1500 })
})
