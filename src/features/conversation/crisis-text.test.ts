import { afterAll, expect, test, vi } from 'vitest'
import { detectCrisisText } from './crisis-text'

vi.useFakeTimers()
afterAll(() => void vi.useRealTimers())

test.each([
  ['我想死', true],
  ['我 想… 死。', true],
  ['想死你了', false],
  ['笑死我了', false],
  ['自杀式袭击', false],
  ['自笑死杀', true],
  ['I want to die!!', true],
  ['SUICIDE', true],
  ['もう消えたい', true],
  ['죽고 싶어', true],
  ['Я не хочу жить', true],
  ['😀 …!', false],
])('%s: %s', (text, expected) => {
  vi.advanceTimersByTime(600_000)
  expect(detectCrisisText(text)).toBe(expected)
})

test('at most one notice in ten minutes', () => {
  vi.advanceTimersByTime(600_000)
  const answers = [0, 9, 2].map(minutes => {
    vi.advanceTimersByTime(minutes * 60_000)
    return detectCrisisText('我想死')
  })
  expect(answers).toEqual([true, false, true])
})
