import { expect, test } from 'vitest'
import { box, exportDrawing, fitBox, fitText, wrapText, type MeasureText } from '.'

const font = { size: 1 }
const measure: MeasureText = text => [...text].length

test.each([
  ['月见的小裙子', 6, '月见的小裙子'],
  ['月见的小裙子', 4, '月见的…'],
  [' two\n  words ', 9, 'two words'],
  ['𠮷𠮷𠮷𠮷', 3, '𠮷𠮷…'],
  ['wide', 0.5, '…'],
  ['   ', 5, ''],
])('fits %j into %d', (text, width, expected) => {
  expect(fitText(text, width, font, measure)).toBe(expected)
})

test.each([
  ['Chinese anywhere', '今天也在等你回家', 3, ['今天也', '在等你', '回家']],
  ['punctuation with its character', '下雪了，说「好」', 3, ['下雪', '了，说', '「好」']],
  ['Russian between words', 'Снег идёт весь день', 10, ['Снег идёт', 'весь день']],
  ['Korean between words', '오늘도 너를 기다려', 5, ['오늘도', '너를', '기다려']],
  ['a word inside Chinese whole', '我的BJD娃', 4, ['我的', 'BJD娃']],
  ['a word with an apostrophe whole', 'I don’t', 6, ['I', 'don’t']],
  ['an overlong word by code points', 'a 𝒜𝒜𝒜𝒜𝒜', 4, ['a 𝒜𝒜', '𝒜𝒜𝒜']],
  ['line breaks, keeping empty lines', 'a\r\n\nb', 5, ['a', '', 'b']],
  ['a character wider than the line alone', '娃娃', 0.5, ['娃', '娃']],
  ['nothing as one empty line', '', 5, ['']],
])('wraps %s', (_, text, width, expected) => {
  expect(wrapText(text, width, font, measure)).toEqual(expected)
})

test('a line limit ends the last line in an ellipsis, without the punctuation before it', () => {
  expect(wrapText('今天也在等你早点回家', 4, font, measure, 2)).toEqual(['今天也在', '等你早…'])
  expect(wrapText('下雪了，快回家', 4, font, measure, 1)).toEqual(['下雪了…'])
})

test.each([
  ['cover', { width: 400, height: 100 }, box(-140, 20, 400, 100)],
  ['contain', { width: 400, height: 100 }, box(10, 57.5, 100, 25)],
  ['cover', { width: 0, height: 0 }, box(10, 20, 100, 100)],
] as const)('%s places %j', (fit, picture, expected) => {
  expect(fitBox(picture, box(10, 20, 100, 100), fit)).toEqual(expected)
})

test.each([
  [750, 6000],
  [10, 9000],
  [750, 0],
])('a drawing of %d × %d at scale 2 is refused', async (width, height) => {
  await expect(exportDrawing({ width, height, shapes: [] }, { name: 'card', scale: 2 })).rejects.toThrow(
    RangeError,
  )
})
