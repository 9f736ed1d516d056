import { beforeEach, describe, expect, test } from 'vitest'
import { loadTexts, t, type Language } from '@/texts'
import {
  normalizeAmount,
  parseHistoryPlusCard,
  sanitizeAmountInput,
  settledCard,
  waitingCard,
  wireText,
  type PlusGesture,
} from './plus-card-text'

const at = '2025-03-07 09:05:33'
const gestures: PlusGesture[] = [
  { kind: 'pay', amount: '52.00', note: '奶茶[大]杯 · 三分糖', outcome: 'taken' },
  { kind: 'pay', amount: '0.01', note: '100% {amount}', outcome: 'back' },
  { kind: 'hb', type: '生日 红包', amount: '19.20', note: 'Happy [birthday]!' },
  { kind: 'treat', title: '关东煮', desc: '萝卜 · 两串', emoji: '煮' },
  { kind: 'loc', title: '海边', desc: '退潮之后', emoji: 'café' },
  { kind: 'inv', title: '散步', desc: '江边 · 七点', emoji: '走' },
  { kind: 'vow', title: '看月亮', desc: '明晚', emoji: '🌙' },
]
const languages: Language[] = ['zh-CN', 'zh-TW', 'en-US', 'ja-JP', 'ko-KR', 'ru-RU']

describe.each(languages)('in %s', language => {
  beforeEach(() => loadTexts(language))

  test.each(gestures)('the history shows a $kind as it was sent, also one of an older version', gesture => {
    const wire = wireText(gesture)
    expect(parseHistoryPlusCard(wire, at)).toEqual(settledCard(gesture, at))
    // User input stays inside the brackets; the instruction follows them.
    expect(wire.slice(0, wire.search(/ · __PLUS_CARD_V1__:[^\]]+\] ?\S/))).toContain(
      'title' in gesture ? gesture.title : gesture.note,
    )
    const older = wire.replace(/ · __PLUS_CARD_V1__:[^\]]*/, '')
    const plain = 'emoji' in gesture ? { ...gesture, emoji: '' } : gesture
    expect(parseHistoryPlusCard(older, at)).toEqual(settledCard(plain, at))
  })
})

describe('reading the history', () => {
  beforeEach(() => loadTexts('en-US'))
  const marked = (payload: object, text = 'x') =>
    `[${text} · __PLUS_CARD_V1__:${encodeURIComponent(JSON.stringify(payload))}] 用你自己的语气回一句。`

  test.each([
    ['an ordinary text', '[笑] 你好', null],
    ['a bracket that only looks like one', '[转账 ¥5.20]用你自己的语气', null],
    [
      'a transfer',
      '[转账 ¥52.00 · 备注：奶茶 · 结果：你收下了] 用你自己的语气回一句。',
      { kind: 'pay', outcome: 'taken', big: '¥52.00', note: '奶茶', foot: 'Accepted · 9:05' },
    ],
    ['a vow without an outcome', '[Обещание: Луна · Завтра] Ответь одной фразой', { note: 'Завтра' }],
    [
      'a record of another version: the text is read, the record is not shown',
      marked({ version: 2 }, '请客：奶茶 · 三分糖'),
      { kind: 'treat', big: '奶茶', note: '三分糖' },
    ],
    [
      'a record that is broken',
      '[请客：奶茶 · __PLUS_CARD_V1__:%7] 用你自己的语气',
      { kind: 'treat', big: '奶茶' },
    ],
    ['a record without text', marked({ version: 1, kind: 'vow' }), null],
    ['an unknown kind', marked({ version: 1, kind: 'toString', title: 'x' }), null],
  ])('%s', (_, text, expected) => {
    const card = parseHistoryPlusCard(text, at)
    if (expected) expect(card).toMatchObject(expected)
    else expect(card).toBeNull()
  })
})

test('a pending card does not reveal the decision', async () => {
  await loadTexts('en-US')
  expect(waitingCard({ kind: 'hb', type: 'Random', amount: '??.??', note: 'Luck' })).toMatchObject({
    big: 'Luck',
    note: 'Random · ¥??.??',
    inside: undefined,
    decision: 'pending',
    foot: t('chat.plusHbFootPending'),
  })
  expect(waitingCard(gestures[1])).toMatchObject({ outcome: undefined, foot: t('chat.plusPayFootPending') })
  expect(waitingCard(gestures[5]).foot).toBeUndefined()
})

test.each([
  ['00012.345', 100_000, '12.34'],
  ['.5', 200, '0.5'],
  ['1.2.3', 200, '1.23'],
  ['12a3.4b5', 200, '123.45'],
  ['5,20', 200, '5.20'],
  ['250', 200, '200'],
  ['99999.999', 100_000, '99999.99'],
  ['5.', 200, '5.'],
  ['00', 200, '0'],
  ['', 200, ''],
])('typing %s with at most %d shows %s', (typed, max, shown) => {
  expect(sanitizeAmountInput(typed, max)).toBe(shown)
})

test.each([
  ['5.', 200, '5.00'],
  [' 007 ', 200, '7.00'],
  ['0.01', 200, '0.01'],
  ['200', 200, '200.00'],
  ['200.01', 200, ''],
  ['0.00', 200, ''],
  ['1.234', 200, ''],
  ['', 200, ''],
])('%j with at most %d is sent as %j', (text, max, amount) => {
  expect(normalizeAmount(text, max)).toBe(amount)
})
