import { afterEach, expect, test, vi } from 'vitest'
import { signVaultImage } from './sign-image'

const signImages = vi.hoisted(() =>
  vi.fn(async (paths: string[]) => ({
    data: Object.fromEntries(paths.filter(path => path !== 'unknown').map(path => [path, `signed:${path}`])),
  })),
)
vi.mock('@/api', () => ({ api: { vault: { signImages } } }))
afterEach(() => {
  signImages.mockClear()
  vi.useRealTimers()
})

const signAll = (...paths: string[]) => Promise.all(paths.map(path => signVaultImage(path)))

test('paths asked for together share one request, and are cached for 50 minutes', async () => {
  vi.setSystemTime(0)
  expect(await signAll('a', 'b', 'a', '', 'https://x/y')).toEqual([
    'signed:a',
    'signed:b',
    'signed:a',
    '',
    'https://x/y',
  ])
  vi.setSystemTime(2_999_999)
  await signAll('a')
  vi.setSystemTime(3_000_000)
  await signAll('b')
  expect(signImages.mock.calls).toEqual([[['a', 'b']], [['b']]])
})

test('a failed request and an unsigned path give no URL and are asked for again', async () => {
  signImages.mockRejectedValueOnce(new Error('offline'))
  expect(await signAll('c', 'unknown')).toEqual(['', ''])
  expect(await signAll('c', 'unknown')).toEqual(['signed:c', ''])
  await signAll('c', 'unknown')
  expect(signImages).toHaveBeenLastCalledWith(['unknown'])
})
