import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { VaultItemRecord } from '@/api/modules/vault'
import { localeStore } from '@/store/locale'
import { normalizeDateTimeText } from './dates'
import { countDueSoonItems, deadlineOf } from './deadline'
import { emptyVaultForm, vaultFormToPayload, vaultItemToForm } from './form'
import { normalizeVaultItem } from './item'
import { computeMakeupProgress } from './makeup'
import { cleanAmountInput, formatCompactMoney, formatMoney } from './money'
import { setVaultDuePaid, vaultDueList, vaultMoneySummary } from './payments'
import { normalizeWatchItem, watchPayload } from './watch'

vi.mock('@/store/locale', () => ({ localeStore: { state: { locale: 'zh-CN' } } }))
beforeEach(() => void vi.setSystemTime(new Date(2026, 0, 8, 15)))
afterEach(() => void vi.useRealTimers())

const item = (fields: Partial<VaultItemRecord>) => normalizeVaultItem({ id: 1, status: 'own', ...fields })

test.each([
  [0, '¥0', '¥0', '¥0'],
  [0.015, '¥0.02', '¥0.01', '¥0.01'],
  [1000, '¥1,000', '¥1000', '¥1k'],
  [1234.5, '¥1,234.50', '¥1234.5', '¥1.234k'],
  [9999.99, '¥9,999.99', '¥9999.99', '¥10k'],
  [10625, '¥10,625', '¥1.063w', '¥10.63k'],
  [999999, '¥999,999', '¥100w', '¥1m'],
  [1e9, '¥1,000,000,000', '¥100000w', '¥1b'],
  [-1234.56, '¥-1,234.56', '¥-1234.6', '¥-1.23k'],
])('%d yuan reads %s, or short %s in Chinese and %s elsewhere', (yuan, ...texts) => {
  const compact = (locale: string) => {
    Object.assign(localeStore.state, { locale })
    return formatCompactMoney(yuan)
  }
  expect([formatMoney(yuan), compact('zh-TW'), compact('en-US')]).toEqual(texts)
})

test.each([
  ['12.345', '12.34'],
  ['.5', '0.5'],
  ['1.2.3', '1.23'],
  ['007', '7'],
  ['00.', '0.'],
  ['0', '0'],
  ['-abc', ''],
  ['21474836.48', '21474836.47'],
])('an amount field turns %j into %j', (typed, kept) => {
  expect(cleanAmountInput(typed)).toBe(kept)
})

test.each([
  ['2025-5-3 08:00', '2025-05-03 08:00:00'],
  ['2025/5/3T00:00', '2025-05-03'],
  ['2025/2/30', ''],
  ['2025-05-03 24:00', ''],
])('the date-time %j shows as %j', (text, shown) => {
  expect(normalizeDateTimeText(text)).toBe(shown)
})

test.each([
  ['2025-12-29', 3, { key: 'wear', days: 10 }],
  ['2026-01-08', '', { key: 'wear', days: 0 }],
  ['2026-01-10', 5, { key: 'making', startDate: '2026-01-05' }],
  ['2026-01-18', '5', { key: 'pending', days: 0 }],
  ['', 5, { key: 'unset' }],
])('a makeup finished on %j after %j days is %j', (from, duration, progress) => {
  expect(computeMakeupProgress({ from, duration })).toMatchObject(progress)
})

test('pending items count as due from three days before their deadline', () => {
  const records: Omit<VaultItemRecord, 'id'>[] = [
    { status: 'tail', etaDays: -2 },
    { status: 'make', etaDays: 3 },
    { status: 'make', making: { etaDate: '2026/01/11' } },
    { status: 'make', making: { etaDate: '2026/01/12' } },
    { status: 'make', making: { etaDate: '' } },
    { status: 'ship', etaDays: 4 },
    { status: 'own', etaDays: 0 },
    { status: 'post', etaDays: null },
  ]
  expect(countDueSoonItems(records.map(record => deadlineOf({ id: 1, ...record })))).toBe(3)
})

test('sums and the due list follow the paid flags, their defaults and older makeup entries', () => {
  const doll = item({
    fullFen: 10,
    otherFen: 20,
    making: { depositFen: 20000, balanceFen: 30000, feeFen: 999 },
    makeup: [
      { id: 7, feeFen: 30000 },
      { id: 8, depositFen: 10000, depositPaid: false, shippingFen: 2000, feeFen: 999 },
    ],
    sell: { priceFen: 999 },
  })
  expect(vaultMoneySummary(doll)).toEqual({ spent: 520, due: 400.3, total: 920.3 })
  const due = vaultDueList(doll)
  expect(due.map(({ key }) => key)).toEqual([
    'buy::full',
    'buy::other',
    'making::balance',
    'makeup:1:deposit',
  ])

  const reordered = { ...doll, makeup: [doll.makeup[1], doll.makeup[0]] }
  expect(vaultDueList(due.reduce((item, { ref }) => setVaultDuePaid(item, ref), reordered))).toEqual([])
})

test.each([
  [1, 0],
  ['1', '0'],
])('the paid flags %j and %j count in the sums and survive the form', (on, off) => {
  const doll = item({
    fullFen: 100,
    fullPaid: on,
    depositFen: 200,
    depositPaid: off,
    making: { depositFen: 400, depositPaid: off, balanceFen: 800, balancePaid: on },
    makeup: [{ depositFen: 1600, depositPaid: off, balanceFen: 3200, balancePaid: on }],
  })
  expect(vaultMoneySummary(doll)).toMatchObject({ spent: 41, due: 22 })
  const part = { depositPaid: false, balancePaid: true }
  expect(vaultFormToPayload(vaultItemToForm(doll))).toMatchObject({
    fullPaid: true,
    depositPaid: false,
    making: part,
    makeup: [part],
  })
})

test('a record survives the form unchanged', () => {
  const record = {
    ...({ name: '礼裙', category: '娃衣', status: 'tail', etaDate: '2026/03/09', wantSwap: true } as const),
    maker: '铺',
    note: '备注',
    tags: { 成色: '新' },
    images: ['a', 'b'],
    coverImage: 'a',
    buyDate: '2026-01-02',
    payMethod: '旧方式',
    depositFen: 29,
    depositPaid: true,
    balanceFen: 2147483647,
    making: { type: '团做', step: 2, etaDate: '2026/04/01', feeFen: 500, depositFen: 7, depositPaid: false },
    sell: { date: '2026/06/23', platform: '闲鱼', priceFen: 1999 },
    makeup: [
      { id: 3, fromDate: '2026/01/01', toDate: '2026/01/05', balanceFen: 58, feeFen: 58, album: ['c'] },
    ],
  }
  const payload = vaultFormToPayload(vaultItemToForm(item({ ...record, dolls: [{ id: 5, name: '月见' }] })))
  expect(payload).toMatchObject({ ...record, dollIds: [5] })
})

test('a pay method without a date or an amount survives the form', () => {
  expect(vaultFormToPayload(vaultItemToForm(item({ payMethod: '微信' }))).payMethod).toBe('微信')
})

test.each([
  [{ modules: [] }, { fullFen: 0, fullPaid: false, payMethod: '' }],
  [{ cat: '娃娃' }, { dollIds: [], agentId: '9', fullFen: 1250, buyDate: '' }],
  [{ cat: '娃衣' }, { dollIds: [5], agentId: '', etaDate: '' }],
  [{ cat: '娃衣', st: 'sold' as const }, { dollIds: [] }],
])('a form with %j sends %j', (change, sent) => {
  const form = { ...emptyVaultForm(), dollIds: [5], agentId: '9', etaDate: '2026-03-09', ...change }
  Object.assign(form.buy, { full: '12.5', fullPaid: true })
  const payload = vaultFormToPayload(form)
  expect(payload).toMatchObject(sent)
  expect([payload.making, payload.sell, payload.makeup]).toEqual([undefined, undefined, undefined])
})

test('an older watch entry is saved in the current form', () => {
  const entry = normalizeWatchItem({ id: 1, state: '抢到', priority: '?', kind: '蹲鞋', screenshot: 'a' })
  expect(watchPayload(entry)).toMatchObject({
    state: '抢到了',
    done: true,
    priority: '一般',
    kind: '蹲鞋',
    image: 'a',
  })
})
