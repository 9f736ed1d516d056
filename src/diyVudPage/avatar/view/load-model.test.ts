import { expect, onTestFinished, test, vi } from 'vitest'
import { loadModel } from './load-model'

test('a download that hangs is given up, and asked for anew by the next load', async () => {
  vi.useFakeTimers()
  const request = vi.fn(
    ({ signal }: Request) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(new Error('aborted')))),
  )
  vi.stubGlobal('fetch', request)
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  for (const count of [1, 2]) {
    const refused = expect(loadModel('https://models.test/head.glb')).rejects.toThrow('aborted')
    await vi.advanceTimersByTimeAsync(30_000)
    await refused
    expect(request).toHaveBeenCalledTimes(count)
  }
})
