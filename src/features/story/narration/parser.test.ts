import { expect, test } from 'vitest'
import { parseNarrationParagraphs } from './parser'

test.each([
  ['（小明）：「走吧。」他说', ['speaker 小明：', 'dialogue 「走吧。」', 'prose 他说']],
  ['（她低下头）我知道了', ['inner （她低下头）', 'dialogue 我知道了']],
  ['( Alice ) : hi there', ['speaker Alice：', 'dialogue hi there']],
  ['她说：“好。”(心想：真麻烦)', ['prose 她说：', 'dialogue “好。”', 'inner (心想：真麻烦)']],
  ['„Ja (gut)“, sagt sie', ['dialogue „Ja (gut)“', 'prose , sagt sie']],
  ['「一」「二」「没有结束', ['dialogue 「一」「二」「没有结束']],
  ['（一二三四五六七八九）：你好', ['inner （一二三四五六七八九）', 'dialogue ：你好']],
  ['\n 一\r\n \r二<BR />三<br>', ['prose 一', 'blank', 'prose 二', 'prose 三']],
  [' \n', []],
])('cuts %j', (text, expected) => {
  const shown = parseNarrationParagraphs(text).map(({ segments: [one] }) =>
    one ? `${one.type} ${one.text}` : 'blank',
  )
  expect(shown).toEqual(expected)
})

test('text after a direction stays prose when inference is off', () => {
  const [, rest] = parseNarrationParagraphs('（点头）走过去', { inferDialogueAfterInner: false })
  expect(rest.segments).toEqual([{ type: 'prose', text: '走过去' }])
})

test.each([
  ['小明笑了笑，「走吧。」', '小明'],
  ['Bob, then Alice said «hello» to Bob', 'Alice'],
  ['（路人）：小明「走吧。」', '路人'],
  ['「走吧。」小明说', ''],
  [`小明${'啊'.repeat(12)}「走」`, '小明'],
  [`小明${'啊'.repeat(13)}「走」`, ''],
  [`${'啊'.repeat(19)}小明「走」`, ''],
])('the speaker of %j is %j', (line, speaker) => {
  const paragraphs = parseNarrationParagraphs(line, { speakerNames: ['小', '', '小明', 'Alice', 'Bob'] })
  expect(new Set(paragraphs.map(paragraph => paragraph.speaker))).toEqual(new Set([speaker]))
})
