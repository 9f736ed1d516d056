import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { loadTexts } from '@/texts'
import { groupByDay } from './days'

beforeAll(() => loadTexts('zh-CN'))
afterEach(() => vi.useRealTimers())

test('posts are grouped by calendar day, also when they come out of order', () => {
  vi.setSystemTime(new Date(2024, 4, 10, 0, 30))
  const dates = ['2024-05-10 00:20', '2024-05-09 23:59', '2024-05-10 00:00', '2024-05-08 23:30', null]
  const groups = [...groupByDay(dates.map((createDate, id) => ({ id, createDate })))]
  expect(groups.map(([label, posts]) => `${label}:${posts.map(({ id }) => id)}`)).toEqual([
    '今天:0,2',
    '昨天:1',
    '2天前:3',
    ':4',
  ])
})
