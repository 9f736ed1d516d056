// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { createFrames } from './frames'

afterEach(() => void vi.useRealTimers())

test('draws once for many changes, in every frame of an animation, and never at rest or while paused', () => {
  vi.useFakeTimers()
  const draw = vi.fn()
  const frames = createFrames(draw)
  const drawnAfter = (change: () => unknown) => {
    draw.mockClear()
    change()
    vi.advanceTimersByTime(1000)
    return draw.mock.calls.length
  }
  let steps = 3

  expect(drawnAfter(() => [frames.invalidate(), frames.invalidate()])).toBe(1)
  expect(drawnAfter(() => frames.animate(() => --steps > 0))).toBe(3)
  expect(drawnAfter(() => frames.animate(() => true)())).toBe(1)
  expect(drawnAfter(() => [frames.invalidate(), frames.setPaused(true), frames.invalidate()])).toBe(0)
  expect(drawnAfter(() => frames.setPaused(false))).toBe(1)
})
