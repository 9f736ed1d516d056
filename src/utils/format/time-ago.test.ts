import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { formatTimeAgo } from './time-ago'

const now = new Date(2026, 2, 7, 12).getTime()
const hours = (count: number) => now - count * 3_600_000

beforeAll(() => loadTexts('zh-CN'))

test.each([
  [hours(-5), '刚刚'],
  [now - 59_999, '刚刚'],
  ['2026-03-07T11:00:01', '59 分钟前'],
  [hours(23.9), '23 小时前'],
  [hours(30), '昨天'],
  [hours(50), '2 天前'],
  ['soon', ''],
  [null, ''],
])('%j reads %j', (time, text) => {
  expect(formatTimeAgo(time, now)).toBe(text)
})
