import { expect, test } from 'vitest'
import { diversifyReplies } from './similarity'

test.each<[string, string[], string[], string[]]>([
  ['laughter and punctuation do not count', ['哈哈，好的'], ['哈哈哈哈好的！'], []],
  ['nor does a repeated hum', ['嗯嗯嗯'], ['嗯'], []],
  ['two characters are one bigram', ['好的呀'], ['好的'], []],
  ['six characters within eight', ['一二三四五六七八'], ['一二三四五六'], []],
  ['six characters within nine', ['一二三四五六七八九'], ['一二三四五六'], ['一二三四五六']],
  ['replies of one turn', [], ['Good night', 'good night~', 'Hello'], ['Good night', 'Hello']],
  ['replies without text', ['好'], ['', ''], ['', '']],
  ['only the last eight texts', [...'甲乙丙丁戊己庚辛壬', ''], ['甲', '乙'], ['甲']],
])('near-duplicate replies: %s', (_, earlier, replies, kept) => {
  const result = diversifyReplies(
    replies.map(text => ({ text })),
    earlier,
  )
  expect(result.map(({ text }) => text)).toEqual(kept)
})
