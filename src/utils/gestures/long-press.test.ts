// @vitest-environment happy-dom
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useLongPress } from './long-press'

test.each([
  ['rests', 18, 380, 1],
  ['moves', 19, 380, 0],
  ['lifts before', 0, 379, 0],
])('a finger that %s', (_, distance, ms, runs) => {
  vi.useFakeTimers()
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  const run = vi.fn()
  const hold = effectScope().run(() => useLongPress(run))!
  const element = document.createElement('button')
  for (const [name, listener] of Object.entries(hold))
    element.addEventListener(name, listener as EventListener)
  const point = (type: string, clientY: number) =>
    element.dispatchEvent(new PointerEvent(type, { isPrimary: true, clientY }))
  point('pointerdown', 100)
  point('pointermove', 100 + distance)
  vi.advanceTimersByTime(ms)
  point('pointerup', 100 + distance)
  vi.advanceTimersByTime(1000)
  expect(run).toHaveBeenCalledTimes(runs)
})
