import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { formatTime, highlightSegments, normalizeMessages } from './records'

beforeAll(() => loadTexts('zh-CN'))

test.each([
  ['2025-03-14 09:05:00', '今天 09:05'],
  ['2025-03-13 23:59:00', '昨天 23:59'],
  ['2025-03-08 09:05:00', '周六 09:05'],
  ['2025-03-07 09:05:00', '03-07 09:05'],
  ['2024-12-31 09:05:00', '2024-12-31 09:05'],
  ['soon', 'soon'],
  ['', '未知时间'],
])('the time "%s" reads %s', (value, text) => {
  expect(formatTime(value, +new Date(2025, 2, 14, 12))).toBe(text)
})

test.each([
  ['hi there, HI', 'Hi', '<hi> there, <HI>'],
  ['a.b (a+b)', '(a+', 'a.b <(a+>b)'],
  ['aaa', 'aa', '<aa>a'],
])('"%s" is highlighted at "%s"', (content, keyword, marked) => {
  expect(
    highlightSegments(content, keyword)
      .map(({ text, hit }) => (hit ? `<${text}>` : text))
      .join(''),
  ).toBe(marked)
})

test.each([
  ['{"question":"Who?","data":{"picture":"a.png"}}', 'Who?', 'a.png'],
  ['{"other":1}', '', ''],
  ['[Gift · __PLUS_CARD_V1__:abc]', '[Gift]', ''],
])('the content %s is shown readably', (content, text, image) => {
  expect(normalizeMessages([{ content }])).toMatchObject([{ text, image }])
})

test('a divider follows a pause of more than a minute between readable times', () => {
  const messages = normalizeMessages(
    [1000, 61_000, 122_000, 'soon', 900_000].map(createdAt => ({ createdAt })),
  )
  expect(messages.map(({ divider }) => divider)).toEqual([1000, undefined, 122_000, undefined, undefined])
})
