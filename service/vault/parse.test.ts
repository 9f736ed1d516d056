/*
 * Runs `parseDescription` on sample sentences for each form and compares both the values and the
 * issue codes. The clock is fixed, because dates without a year and words such as 今天 depend on the
 * current day.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { parseDescription } from './parse'

// Months count from 0, so this is 1 July 2026 at noon, local time.
beforeEach(() => void vi.setSystemTime(new Date(2026, 6, 1, 12)))
afterEach(() => void vi.useRealTimers())

// prettier-ignore
test.each([
  ['buy', '6月20日在闲鱼买的，定金500已付，尾款1200未付，包邮',
    { date: '2026-06-20', method: '闲鱼', deposit: 500, depositPaid: true, balance: 1200, balancePaid: false, shipping: 0 }, []],
  ['makeup', 'A壮士，预计8月1日完成，工期30天；B壮士，全款88.5',
    [{ artist: 'A', finishDate: '2026-08-01', duration: '30' }, { artist: 'B', full: 88.5 }], []],
  ['making', '团做，星月工坊，6月1日下单，预计12月15日交付',
    { type: '团做', workshop: '星月工坊', orderDate: '2026-06-01', etaDate: '2026-12-15' }, []],
  ['sell', '今天在闲鱼出给小花，成交价1800，手续费10',
    { date: '2026-07-01', platform: '闲鱼', buyer: '小花', price: 1800, fee: 10 }, []],
  ['buy', '上个月买的，一共900，定金300好像已付，2月30日',
    { deposit: 300 }, ['AMBIGUOUS_DATE', 'UNALLOCATED_TOTAL', 'AMBIGUOUS_PAYMENT_STATUS', 'INVALID_VALUE']],
  ['sell', '你好', {}, ['UNRECOGNIZED_TEXT']],
] as const)('%s: %s', (module, text, values, codes) => {
  const result = parseDescription(module, text)
  expect(result.values).toEqual(values)
  // The order counts too: issues follow the clauses, so the vague date comes before the impossible
  // 30 February.
  expect(result.issues!.map(({ code }) => code)).toEqual(codes)
})
