import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { parseHistoryPlusCard } from './plus-card-text'

beforeAll(() => loadTexts('en-US'))

const marked = (payload: object, text = 'x') =>
  `[${text} · __PLUS_CARD_V1__:${encodeURIComponent(JSON.stringify(payload))}] 用你自己的语气回一句。`

test.each([
  ['an ordinary text', '[笑] 你好', null],
  ['a bracket that only looks like one', '[转账 ¥5.20]用你自己的语气', null],
  [
    'a transfer with "]" in its note',
    '[转账 ¥52.00 · 备注：奶茶[大]杯 · 结果：你收下了] 用你自己的语气回一句。',
    { kind: 'pay', tone: 'gold', big: '¥52.00', note: '奶茶[大]杯', foot: 'Accepted · 9:05' },
  ],
  [
    'a returned transfer in traditional characters',
    '[轉帳 ¥52.00 · 備註：奶茶 · 結果：你退回了錢] 用你自己的語氣回一句。',
    { tone: 'back', note: '奶茶', foot: 'Returned · 9:05 · refunded to source' },
  ],
  [
    'a red packet',
    '[Red packet Birthday packet ¥19.20 · wish: Happy birthday · outcome: you opened it] Reply in your own voice.',
    { kind: 'hb', big: 'Happy birthday', note: 'Birthday packet · ¥19.20', foot: 'Opened · got ¥19.20' },
  ],
  [
    'a treat keeps the whole description',
    '[おごり：お茶 · 甘め · 氷なし] 自分の口調で。',
    { big: 'お茶', note: '甘め · 氷なし' },
  ],
  [
    'an invitation drops its outcome',
    '[초대: 산책 · 강변 · 결과: 좋아] 네 말투로',
    { kind: 'inv', big: '산책', note: '강변' },
  ],
  [
    'a vow without an outcome',
    '[Обещание: Луна · Завтра] Ответь одной фразой',
    { kind: 'vow', note: 'Завтра' },
  ],
  [
    'the record that went along',
    marked({ version: 1, kind: 'loc', title: '海边', desc: '退潮之后', emoji: '海' }),
    { kind: 'loc', big: '海边', note: '退潮之后', emoji: '海' },
  ],
  [
    'a record of another version: the text is read, the record is not shown',
    marked({ version: 2 }, '请客：奶茶 · 三分糖'),
    { kind: 'treat', big: '奶茶', note: '三分糖' },
  ],
  ['a record without words', marked({ version: 1, kind: 'vow' }), null],
  ['an unknown kind', marked({ version: 1, kind: 'toString', title: 'x' }), null],
])('%s', (_, text, expected) => {
  const card = parseHistoryPlusCard(text, '2025-03-07 09:05:33')
  if (expected) expect(card).toMatchObject(expected)
  else expect(card).toBeNull()
})
