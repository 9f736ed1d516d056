import { expect, test } from 'vitest'
import type { ChatHistoryRecord } from '@/api/modules/agent'
import { buildHistoryBlock, mergeAssistantHistoryTurns } from './history-records'

/** The rows of one session, without their separator. */
function rowsOf(...records: ChatHistoryRecord[]) {
  let count = 0
  return mergeAssistantHistoryTurns(buildHistoryBlock({}, records, () => `h${++count}`)).slice(1)
}
const me = (content: unknown, more: ChatHistoryRecord = {}) => ({ chatType: 1, content, ...more })
const doll = (content: string, time: string, more: ChatHistoryRecord = {}) => ({
  content,
  createdAt: `2025-03-07 ${time}`,
  ...more,
})

test("a session's separator shows its time, or that of its first record", () => {
  const label = (createdAt: string | number | undefined, first = '') =>
    buildHistoryBlock({ createdAt }, [{ content: '嗯', createdAt: first }], () => 'h1')[0].text
  expect(label('2025-03-07 09:05:33')).toBe('2025-03-07 09:05')
  expect(label(new Date(2025, 0, 2, 3, 4).getTime())).toBe('2025-01-02 03:04')
  expect(label(undefined, '2025-03-07 21:30:00')).toBe('2025-03-07 21:30')
  expect(label('yesterday')).toBe('')
})

test.each([
  ['a plain text keeps its blanks', me(' 嗯 \n好 '), { role: 'me', type: 'text', text: ' 嗯 \n好 ' }],
  ['only blanks', me('  '), { text: '' }],
  ['a record as JSON', me('{"text":"在吗"}'), { text: '在吗' }],
  ['a record', me({ question: '这是什么？' }), { text: '这是什么？' }],
  ['a text that only looks like JSON', me('[1, 2]'), { text: '[1, 2]' }],
  ['an open bracket', me('[笑]'), { text: '[笑]' }],
  ['a quote', me('「引用：晚安」\r\n明天见\n早点睡'), { quote: '晚安', text: '明天见\n早点睡' }],
  ['a Korean quote', me('「인용: 잘 자」\n응'), { quote: '잘 자', text: '응' }],
  ['a Russian quote', me('«Цитата: Привет»\nДа'), { quote: 'Привет', text: 'Да' }],
  ['an English quote', me('Re: good night\nsleep well'), { quote: 'good night', text: 'sleep well' }],
  ['a quote form in one line', me('Re: hello'), { text: 'Re: hello' }],
  ['a quote form further down', me('hi\nRe: hello\nyes'), { text: 'hi\nRe: hello\nyes' }],
  ['a picture', me('看', { imageUrl: 'HTTPS://a/b.png' }), { type: 'image', imageUrl: 'HTTPS://a/b.png' }],
  [
    'a picture without a web URL',
    me('', { chatDataType: 3, image: 'a/b.png' }),
    { type: 'image', imageUrl: '' },
  ],
  ['an object path on a text', me('看', { image: 'a/b.png' }), { type: 'text' }],
  ['a voice message', me('', { audioId: 0 }), { type: 'voice', audioIds: [0], duration: 1, showText: false }],
  ['id 0 counts', me('嗯', { id: 0 }), { historyIds: [0] }],
  [
    'a gesture, whatever else the record holds',
    me('[Treat: Milk tea · Extra pearls] Reply in your own voice.', { audioId: 7 }),
    { type: 'card', card: expect.objectContaining({ kind: 'treat', big: 'Milk tea', note: 'Extra pearls' }) },
  ],
])('%s', (_, record, expected) => {
  const [row] = rowsOf(record)
  expect(row).toMatchObject(expected)
  if (!('quote' in expected)) expect(row.quote).toBeUndefined()
})

test.each<[string, ChatHistoryRecord[], unknown[]]>([
  [
    'pieces within five minutes of the first are one answer',
    [doll('一', '10:00'), doll('二', '10:03'), doll('三', '10:06')],
    [{ text: '一二' }, { text: '三' }],
  ],
  [
    'a piece without a time belongs to the one before',
    [doll('一', '10:00'), { content: '二' }],
    [{ text: '一二' }],
  ],
  [
    'nothing joins across the user or a picture',
    [
      doll('一', '10:00'),
      me('嗯'),
      doll('二', '10:01'),
      doll('', '10:01', { chatDataType: 3 }),
      doll('三', '10:01'),
    ],
    [{ text: '一' }, { text: '嗯' }, { text: '二' }, { type: 'image' }, { text: '三' }],
  ],
  [
    'a merged reply is a voice message when one piece has audio',
    [doll('一二三四五', '10:00', { id: 1 }), doll('六七八九十', '10:01', { id: 2, audioId: 'a' })],
    [{ type: 'voice', audioIds: ['a'], historyIds: [1, 2], duration: 2, showText: true }],
  ],
])('%s', (_, records, expected) => {
  const rows = rowsOf(...records)
  expect(rows).toHaveLength(expected.length)
  expect(rows).toMatchObject(expected)
})
