import { expect, test } from 'vitest'
import { hexToHsv, hsvToHex } from './color'

test.each([
  ['#FF0000', 0, 1, 1],
  ['#00ff00', 120, 1, 1],
  ['#808080', 0, 0, 0.502],
  ['#96637A', 332.9, 0.34, 0.588],
])('%s has the hue %d', (color, h, s, v) => {
  const hsv = hexToHsv(color)
  expect([hsv.h, hsv.s, hsv.v]).toEqual([h, s, v].map(value => expect.closeTo(value, 1)))
  expect(hsvToHex(hsv)).toBe(color.toUpperCase())
})
