import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createTypewriter } from './typewriter'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function start(text: string, speed = 3) {
  const scope = effectScope()
  const typewriter = scope.run(() => createTypewriter(() => speed))!
  typewriter.start('1', text)
  /** Types the next step and returns the milliseconds before it. */
  function step() {
    const before = Date.now()
    vi.advanceTimersToNextTimer()
    return Date.now() - before
  }
  return { typewriter, step, scope }
}

test.each([
  [384, 3, 38],
  [385, 3, 37],
  [779, 3, 18],
  [5000, 5, 9],
  [10, 1, 76],
  [10, 9, 38],
])('%i characters at speed %i take %i ms each', (length, speed, delay) => {
  const { step } = start('😀'.repeat(length), speed)
  expect([step(), step()]).toEqual([90, delay])
})

test('pauses after punctuation, shows a card in one step and ends with the last character', () => {
  const card = '<Clue><Title>票</Title></Clue>'
  const { typewriter, step } = start(`好，走。${card}完了`)
  expect([step(), step(), step(), step(), step()]).toEqual([90, 38, 76, 38, 114])
  expect(typewriter.typed).toBe(`好，走。${card}`)
  step()
  expect(typewriter.key).toBe('1')
  step()
  expect(typewriter.key).toBeUndefined()
})

test('leaves no timer when its page closes', () => {
  start('好的').scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
