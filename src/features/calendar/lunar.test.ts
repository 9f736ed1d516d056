import { expect, test, vi } from 'vitest'
import { loadHolidayConfig, lunarInfoOfKey } from './lunar'

const holidayConfig = vi.hoisted(() => vi.fn())
vi.mock('@/api', () => ({ api: { wacal: { holidayConfig } } }))

function describeDay(key: string) {
  const { label, kind, rest } = lunarInfoOfKey(key)
  return [label, kind, rest && 'rest'].filter(Boolean).join(' ')
}

test.each([
  ['2025-01-29', '春节 fest rest'],
  ['2025-02-12', '元宵 fest'],
  ['2025-04-04', '清明 fest rest'],
  ['2020-10-01', '国庆节 fest rest'], // also 中秋
  ['2025-02-07', '初十'],
  ['2025-02-17', '二十'],
  ['2025-02-19', '廿二'],
  ['2025-02-27', '三十'],
  // leap months
  ['2025-07-25', '闰六月 lmonth'],
  ['2033-08-25', '八月 lmonth'],
  ['2033-12-22', '闰冬月 lmonth'],
  ['2028-05-28', '端午 fest rest'],
  ['2028-06-27', '初五'],
  // terms near midnight
  ['2002-08-08', '立秋 term'],
  ['2008-05-21', '小满 term'],
  ['2016-07-07', '小暑 term'],
  ['2019-01-05', '小寒 term'],
  ['2021-12-21', '冬至 term'],
  ['2026-02-18', '雨水 term'],
  ['2082-01-20', '大寒 term'],
  ['2089-10-23', '霜降 term'],
  ['2089-11-07', '立冬 term'],
  // the ends of the formula and of the table
  ['1999-12-22', '冬至 term'],
  ['2000-01-06', '小寒 term'],
  ['1900-01-30', ''],
  ['1900-01-31', '春节 fest rest'],
  ['2101-01-28', '廿九'],
  ['2101-01-29', ''],
])('%s is "%s"', (key, expected) => expect(describeDay(key)).toBe(expected))

test('overrides add up over several loads, and a working day only loses its rest', async () => {
  holidayConfig
    .mockResolvedValueOnce({ data: { '2024-10-02': { rest: true, name: '国庆假期' } } })
    .mockResolvedValueOnce({ data: { '2024-10-01': { work: true, name: '补班' } } })
    .mockRejectedValueOnce(new Error('offline'))
  for (let load = 0; load < 3; load++) await loadHolidayConfig()
  expect(['2024-10-01', '2024-10-02'].map(describeDay)).toEqual(['国庆节 fest', '国庆假期 fest rest'])
})
