// @vitest-environment happy-dom
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useLongPress } from './long-press'

function setUp() {
  vi.useFakeTimers()
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  const run = vi.fn()
  const hold = effectScope().run(() => useLongPress(run))!
  const element = document.createElement('button')
  for (const [name, listener] of Object.entries(hold))
    element.addEventListener(name, listener as EventListener)
  const send = (type: string, init: PointerEventInit) =>
    element.dispatchEvent(new PointerEvent(type, { isPrimary: true, ...init }))
  return { run, send }
}

test.each([
  ['rests', 18, 380, 1],
  ['moves', 19, 380, 0],
  ['lifts before', 0, 379, 0],
])('a finger that %s', (_, distance, ms, runs) => {
  const { run, send } = setUp()
  send('pointerdown', { clientY: 100 })
  send('pointermove', { clientY: 100 + distance })
  vi.advanceTimersByTime(ms)
  send('pointerup', { clientY: 100 + distance })
  vi.advanceTimersByTime(1000)
  expect(run).toHaveBeenCalledTimes(runs)
})

test.each([
  ['mouse', 2],
  ['touch', 0],
])('a press by %s that raises the context menu runs once', (pointerType, button) => {
  const { run, send } = setUp()
  send('pointerdown', { pointerType, button })
  vi.advanceTimersByTime(500)
  send('contextmenu', { pointerType })
  expect(run).toHaveBeenCalledOnce()
})
