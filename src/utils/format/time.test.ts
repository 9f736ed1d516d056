import { expect, test } from 'vitest'
import { formatDateTime, parseTime } from './time'

test.each([
  [1767225600000, 1767225600000],
  ['1767225600000', 1767225600000],
  ['2026-01-08', +new Date(2026, 0, 8)],
  ['2026/1/8 9:30', +new Date(2026, 0, 8, 9, 30)],
  ['2026-01-08T09:30:00', +new Date(2026, 0, 8, 9, 30)],
  ['2026-01-08 09:30:05.5', +new Date(2026, 0, 8, 9, 30, 5, 500)],
  ['2026-01-08T09:30:05.123456Z', Date.UTC(2026, 0, 8, 9, 30, 5, 123)],
  ['2026-01-08 09:30:00+0800', Date.UTC(2026, 0, 8, 1, 30)],
  ['2026-01-08T09:30:00.000-03:30', Date.UTC(2026, 0, 8, 13)],
  ['2026-13-08', undefined],
  ['0000-00-00 00:00:00', undefined],
  ['soon', undefined],
  [NaN, undefined],
  [null, undefined],
])('%s parses as %s', (value, ms) => {
  expect(parseTime(value)).toBe(ms)
})

test('an unreadable time is formatted as nothing', () => {
  expect(['2025/3/7 9:05:33', 'soon'].map(formatDateTime)).toEqual(['2025-03-07 09:05', ''])
})
