/*
 * Checks how wheel dates are clamped into a range, and how locale sets unit order and labels.
 */
import { expect, test } from 'vitest'
import { clampDate, unitLabeller, unitOrder } from './date-wheels'

const parts = (text: string) => {
  const [year, month, day] = text.split('-').map(Number)
  return { year, month, day }
}

// Larger units clamp first: 2020-1-20 moves to March, where 20 already lies within 10 to 31 and
// stays.
test.each([
  ['2024-2-31', '2024-2-29'],
  ['2025-2-31', '2025-2-28'],
  ['2020-1-20', '2020-3-20'],
  ['2020-3-1', '2020-3-10'],
  ['2030-12-31', '2030-6-15'],
  ['2030-5-31', '2030-5-31'],
])('the wheels turn %s into %s', (date, expected) => {
  expect(clampDate(parts(date), parts('2020-3-10'), parts('2030-6-15'))).toEqual(parts(expected))
})

// Each unit is formatted alone, hence март, not the genitive марта.
test.each([
  ['zh-CN', '2026年 3月 9日'],
  ['ko-KR', '2026년 3월 9일'],
  ['en-US', 'Mar 9 2026'],
  ['ru-RU', '9 март 2026'],
])('in %s the wheels read %s', (locale, text) => {
  const date = parts('2026-3-9')
  expect(
    unitOrder(locale)
      .map(unit => unitLabeller(unit, locale)(date[unit]))
      .join(' '),
  ).toBe(text)
})
