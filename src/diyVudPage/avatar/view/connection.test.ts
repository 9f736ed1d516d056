import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectView } from './connection'
import type { RenderView } from './render-view'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const part = { slotKey: 'a', url: 'a' }

/** The view's code takes `loadMs` to load, and its parts never arrive. */
function setUp(loadMs: number) {
  const log: string[] = []
  const createView = vi.fn(
    () =>
      ({
        doll: {
          replacePart: () => new Promise(() => log.push('replace')),
          removePart: (slotKey: string) => log.push(`remove ${slotKey}`),
          cancelPending: () => log.push('cancel'),
        },
        stage: { setVisible() {}, capture: () => 'picture' },
        refresh() {},
        dispose: () => log.push('dispose'),
      }) as unknown as RenderView,
  )
  return {
    log,
    createView,
    ...connectView(() => new Promise(resolve => setTimeout(resolve, loadMs, createView))),
  }
}

test('early commands arrive once each and in order, and a load that takes two minutes is cancelled', async () => {
  const { commands, log } = setUp(100)
  commands.removePart('a')
  const refused = expect(commands.replacePart(part)).rejects.toThrow('Model loading timed out')
  commands.removePart('a')
  await vi.advanceTimersByTimeAsync(119_000)
  expect(log).toEqual(['remove a', 'replace', 'remove a'])
  await vi.advanceTimersByTimeAsync(1000)
  await refused
  expect(log.at(-1)).toBe('cancel')
})

test.each([
  { loadMs: 100, second: { value: 'picture' } },
  { loadMs: 9000, second: { reason: { message: 'capture image timeout' } } },
])('of two captures within $loadMs ms of loading, both settle', async ({ loadMs, second }) => {
  const { commands } = setUp(loadMs)
  const results = Promise.allSettled([commands.captureImage(), commands.captureImage()])
  await vi.runAllTimersAsync()
  expect(await results).toMatchObject([{ status: 'rejected' }, second])
})

test.each([
  { closeAt: 50, expected: [] },
  { closeAt: 150, expected: ['replace', 'dispose'] },
])('closing after $closeAt ms rejects requests and leaves no view', async ({ closeAt, expected }) => {
  const { commands, close, log, createView } = setUp(100)
  const refused = expect(commands.replacePart(part)).rejects.toThrow('Avatar page closed')
  await vi.advanceTimersByTimeAsync(closeAt)
  close()
  commands.removePart('a')
  await vi.runAllTimersAsync()
  await refused
  expect(log).toEqual(expected)
  expect(createView).toHaveBeenCalledTimes(expected.length ? 1 : 0)
})

test('without WebGL a request fails at once, and the next one tries again', async () => {
  const { commands, createView } = setUp(0)
  createView.mockImplementationOnce(() => {
    throw new Error('no WebGL')
  })
  for (const [isUnsupported, expected] of [
    [true, { reason: { message: 'no WebGL' } }],
    [false, { value: 'picture' }],
  ]) {
    const results = Promise.allSettled([commands.captureImage()])
    await vi.advanceTimersByTimeAsync(1)
    expect(await results).toMatchObject([expected])
    expect(commands.isUnsupported).toBe(isUnsupported)
  }
})
