import { expect, test, vi } from 'vitest'
import { canvasSize, chooseMasks, tintPixels } from './compositor'
import { TextureImageCache } from './image-cache'

test.each([
  [{ mask: 'M' }, 'left', 'M'],
  [{ mask: 'M', leftMask: 'L', rightMask: 'R' }, 'both', 'LR'],
  [{ leftMask: 'L', rightMask: 'R' }, 'left', 'L'],
  [{ mask: 'M', leftMask: 'L' }, 'right', 'M'],
  [{ leftMask: 'L' }, 'right', ''],
  [{ mask: 'L', leftMask: 'L' }, 'both', 'L'],
] as const)('of %o, mode %s paints through "%s"', (masks, mode, expected) => {
  expect(chooseMasks<string>(masks, mode).join('')).toBe(expected)
})

test('a tint is as opaque as its mask is bright and opaque', () => {
  const pixels = new Uint8ClampedArray([255, 255, 255, 255, 128, 128, 128, 255, 0, 0, 0, 255, 255, 0, 0, 128])
  tintPixels(pixels, '#010203')
  expect([...pixels]).toEqual([255, 128, 0, 38].flatMap(alpha => [1, 2, 3, alpha]))
})

test.each([
  [4096, 2048, { width: 2048, height: 1024 }],
  [1024, 1024, { width: 1024, height: 1024 }],
  [1, 9000, { width: 1, height: 2048 }],
])('an image of %i × %i is composed at %o', (width, height, expected) => {
  expect(canvasSize({ width, height }, 2048)).toEqual(expected)
})

test('the image cache keeps the 16 latest images and no failure', async () => {
  const request = vi.fn((url: string) =>
    url === 'bad' ? Promise.reject(new Error()) : Promise.resolve({} as HTMLImageElement),
  )
  const images = new TextureImageCache(request)
  const sixteen = [...'abcdefghijklmnop']
  for (const url of ['bad', 'bad', '', ...sixteen, ...'aqab']) await images.load(url).catch(() => {})
  expect(request.mock.calls.flat()).toEqual(['bad', 'bad', ...sixteen, 'q', 'b'])
})
