import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useTimer } from './timer'

test('nothing runs after its scope has ended, whenever it was started', () => {
  vi.useFakeTimers()
  const run = vi.fn()
  const scope = effectScope()
  const timer = scope.run(useTimer)!
  timer.start(10, run)
  scope.stop()
  timer.start(10, run)
  vi.advanceTimersByTime(100)
  expect(run).not.toHaveBeenCalled()
})
