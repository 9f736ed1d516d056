/*
 * Checks the date texts and the order in which brand links are tried. The locale and the texts are
 * stubs, so the expected values are text keys or fixed dates. Links run through the real code down
 * to a fake host on `window`, which records the attempts.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { localeStore } from '@/store/locale'
import { openBrandLink, type Brand } from './brand-links'
import { formatFullTime, formatLastOnline } from './times'

vi.mock('@/store/locale', () => ({ localeStore: { state: { locale: 'zh-CN' } } }))
// Appends the number to the key, so 59 minutes read `device.minutesAgo59`.
vi.mock('@/texts', () => ({ t: (key: string, values?: { num: number }) => key + (values?.num ?? '') }))
// The first table changes the shared locale, and the tests after it expect the Chinese date again.
afterEach(() => {
  vi.unstubAllGlobals()
  Object.assign(localeStore.state, { locale: 'zh-CN' })
})

/**
 * Carries no time zone. The second table builds the same moment from local parts, where month 2 is
 * March, so the differences do not depend on the machine's zone.
 */
const time = '2025-03-08 14:05:00'

test.each([
  ['en-US', 'Mar 8, 2025 14:05'],
  ['ko-KR', '2025년 3월 8일 14:05'],
  ['ru-RU', '08.03.2025 14:05'],
  ['ja-JP', '2025年3月8日 14:05'],
])('a time in %s reads %s', (locale, expected) => {
  Object.assign(localeStore.state, { locale })
  expect([time, 'soon', ''].map(formatFullTime)).toEqual([expected, 'soon', '--'])
})

// The values sit at the borders: 59 seconds are still now, 3599 seconds are 59 minutes, one second
// short of seven days is 6 days, and the full seven days switch to the date. A time 600 seconds
// ahead also reads as now.
test.each([
  [time, -600, 'device.justNow'],
  [time, 59, 'device.justNow'],
  [time, 3599, 'device.minutesAgo59'],
  [time, 61 * 60, 'device.hoursAgo1'],
  [time, 7 * 86_400 - 1, 'device.daysAgo6'],
  [time, 7 * 86_400, '2025年3月8日 14:05'],
  ['soon', 0, 'soon'],
  [null, 0, 'device.neverConnected'],
])('last online at %s, %i s later: %s', (value, seconds, expected) => {
  expect(formatLastOnline(value, +new Date(2025, 2, 8, 14, 5) + seconds * 1000)).toBe(expected)
})

/**
 * Has the same form as the entries that `openUrl` records when it is given a package name.
 */
const xhs = (path: string) => `xhsdiscover://${path} in com.xingin.xhs`
const taobao = '://m.taobao.com/tbopen/index.html?h5Url=https%3A%2F%2Fa.test%2Fshop'

test.each<[string, Brand | undefined, string[]]>([
  [
    'https://a.test/user/profile/5f',
    'xiaohongshu-shop',
    [xhs('user/5f?tab=goods'), 'https://a.test/user/profile/5f'],
  ],
  ['https://a.test/user/profile/5f', 'xiaohongshu', [xhs('user/5f'), 'https://a.test/user/profile/5f']],
  ['https://a.test/Explore/9c?x', 'xiaohongshu', [xhs('item/9c'), 'https://a.test/Explore/9c?x']],
  ['https://a.test/goods-detail/7', 'xiaohongshu', [xhs('page/goods/7'), 'https://a.test/goods-detail/7']],
  ['https://a.test', 'xiaohongshu', [xhs('webview?link=https%3A%2F%2Fa.test'), 'https://a.test']],
  ['xhsdiscover://user/1', 'xiaohongshu', [xhs('user/1')]],
  [' a.test/shop ', 'taobao', [`tbopen${taobao}`, `taobao${taobao}`, 'https://a.test/shop']],
  ['https://a.test/videos', undefined, ['https://a.test/videos']],
  ['javascript:alert(1)', 'taobao', []],
  [' ', 'taobao', []],
])('%j for %s is tried in turn until it opens', async (link, brand, expected) => {
  const tried: string[] = []
  // In the first run every attempt fails, so the whole list is tried; in the second the first URL
  // opens and ends the search.
  let opens = false
  async function openUrl(url: string, app?: string) {
    tried.push(app ? `${url} in ${app}` : url)
    if (!opens) throw new Error('no such app')
  }
  vi.stubGlobal('window', { quenvaleHost: { openUrl } })
  await openBrandLink(link, brand)
  // `splice(0)` also empties the record, so the second run starts from nothing.
  expect(tried.splice(0)).toEqual(expected)
  opens = true
  await openBrandLink(link, brand)
  expect(tried).toEqual(expected.slice(0, 1))
})
