/*
 * Checks the texts of a transaction row against the loaded Chinese texts, with the clock fixed so
 * that the labels for today and yesterday stay predictable.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { TileTransaction } from '@/api/modules/wa'
import { loadTexts } from '@/texts'
import { dateLabel, rowSub, rowTitle, signedAmount } from './transactions'

beforeAll(async () => {
  await loadTexts('zh-CN')
  // Months count from 0, so this is 1 January 2030, 10:00 local time.
  vi.setSystemTime(new Date(2030, 0, 1, 10))
})
afterAll(() => vi.useRealTimers())

const row = (fields: Partial<TileTransaction>) => ({
  id: 1,
  type: 'CHAT',
  amount: 0,
  balanceAfter: 0,
  createTime: '2030-01-01 09:05:00',
  ...fields,
})

// The second row has a pay channel but no channel name in its sub line, because its type is the
// default CHAT, not RECHARGE.
test.each([
  [{ type: 'RECHARGE', payChannel: 'APPLE', amount: 10800 }, '充值', '09:05 · App Store', '+10,800'],
  [{ payChannel: 'WX', remark: '月见', amount: -1200 }, '聊天消耗', '09:05 · 月见', '−1,200'],
  [{ type: 'REFUND', createTime: null }, '余额调整', '', '−0'],
])('a row with %j', (fields, ...expected) => {
  const transaction = row(fields)
  expect([rowTitle(transaction), rowSub(transaction), signedAmount(transaction.amount)]).toEqual(expected)
})

test('each change of day gets a label', () => {
  const days = ['2030-01-01', '2030-01-01', '2029-12-31', '2028-03-05', '2030-01-01']
  const rows = days.map(day => row({ createTime: `${day} 08:00:00` }))
  // For the first row, rows[-1] is undefined, so it gets a label like any change of day.
  expect(rows.map((row, index) => dateLabel(row, rows[index - 1]))).toEqual([
    '今天 · 1月1日',
    '',
    '昨天 · 12月31日',
    '3月5日',
    '今天 · 1月1日',
  ])
})
