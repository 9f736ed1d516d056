/*
 * Checks the measures of the share card and the preparation of chat messages for the picker. The
 * layout runs with a made-up text measure, so the expected positions can be worked out by hand and
 * need no canvas or font.
 */
import { beforeAll, expect, test } from 'vitest'
import type { FosterMessage } from '@/features/foster/foster'
import { loadTexts } from '@/texts'
import { fittingScale, type MeasureText } from '@/utils/drawing'
import { dayLabel, normalizeChatMsgs } from './chat-picks'
import { layoutFosterCard } from './foster-card'

beforeAll(() => loadTexts('zh-CN'))

/**
 * Every character is as wide as the font size, so 25 characters of size 26 fit into a line of 658.
 */
const measure: MeasureText = (text, { size }) => text.length * size
const layout = (intro: string, messages: FosterMessage[] = []) =>
  layoutFosterCard({ theme: 'day', name: '月见', tags: [], intro, messages }, { qr: { link: '' } }, measure)

test('the card grows with its intro and its bubbles', () => {
  expect(layout('').height).toBe(1300)
  // 51 characters make three lines: 40 + 3 × 40 + 28 = 188 more.
  expect(layout('字'.repeat(51)).height).toBe(1488)

  const { height, shapes } = layout('', [
    { role: 'me', text: '到啦' },
    { role: 'assistant', text: '字'.repeat(19) },
  ])
  // Heading, a bubble of 72 and one of 108 with 18 below each, and the closing gap. The 19
  // characters need 475, more than 452.08, so they take two lines.
  expect(height).toBe(1300 + 40 + 90 + 126 + 10)
  // Among the boxes, only bubbles have a radius of 16.
  expect(shapes.flatMap(shape => (shape.kind === 'box' && shape.radius === 16 ? shape.box : []))).toEqual([
    { x: 606, y: 1070, width: 98, height: 72 },
    { x: 114, y: 1160, width: 498, height: 108 },
  ])
})

test('a card of twenty long messages is scaled down to what a phone can draw', () => {
  // Each text wraps to 12 lines, which makes the card 11070 high, too many pixels at a scale of 2.
  const card = layout('', Array<FosterMessage>(20).fill({ role: 'me', text: '字'.repeat(200) }))
  const scale = fittingScale(card, 2)
  expect(Math.round(card.width * scale) * Math.round(card.height * scale)).toBeLessThanOrEqual(4096 * 4096)
  expect(scale).toBeGreaterThan(1.3)
})

test('the picker offers readable texts only, each with an id', () => {
  const picks = normalizeChatMsgs([
    { id: 7, chatType: 1, content: '[送出围巾 · __PLUS_CARD_V1__:%7B%7D] 请回应' },
    { id: 8, chatType: 1, content: ' ' },
    { chatType: 2, content: '{"content":"真暖和"}' },
    { id: 9, role: 'user', text: '那就好' },
  ])
  expect(picks).toMatchObject([
    { id: '7', role: 'me', text: '[送出围巾]' },
    { id: 'm2', role: 'assistant', text: '真暖和' },
    { id: '9', role: 'me', text: '那就好' },
  ])
})

// Now is 00:01 on 9 March 2026. A message from two minutes earlier is already yesterday's, so
// calendar days count, not hours.
test.each([
  [new Date(2026, 2, 10), '今天'],
  [new Date(2026, 2, 8, 23, 59), '昨天'],
  [new Date(2025, 2, 7), '3/7'],
  [undefined, '更早'],
])('a message of %s stands under %s', (date, label) => {
  expect(dayLabel(date?.getTime(), new Date(2026, 2, 9, 0, 1).getTime())).toBe(label)
})
