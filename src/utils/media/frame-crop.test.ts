import { expect, test } from 'vitest'
import { cropScales, keepCovered, rotatedSize } from './frame-crop'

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

test('zoomed out, a picture shrinks until all of it shows and stays centred', () => {
  const turned = rotatedSize(landscape, 270)
  const { fitZoom } = cropScales(turned, frame)
  expect(fitZoom).toBeCloseTo(0.75)
  const crop = keepCovered({ x: 50, y: 50, scale: 0.1 }, turned, frame, fitZoom)
  expect(crop).toEqual({ x: expect.closeTo(0), y: 0, scale: fitZoom })
})
