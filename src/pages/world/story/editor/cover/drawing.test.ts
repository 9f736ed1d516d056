/*
 * Checks that cover drawings are repeatable and that titles shrink or get cut to fit their box.
 * The grain tests replay a template's random sequence by hand, so they fail when a decoration
 * takes more or fewer values than before.
 */
import { expect, test } from 'vitest'
import { box, type MeasureText, type Shape } from '@/utils/drawing'
import { drawStoryCover } from './drawing'
import { coverRandom } from './random'
import { coverTemplates } from './templates'
import { fitTextInBox } from './text'

/**
 * Each character is as wide as the font size, which makes the expected line breaks easy to work
 * out.
 */
const measure: MeasureText = (text, { size }) => [...text].length * size
const texts = { title: '雨夜', subtitle: '最后一位客人' }
const shapesOf = (id: string, thumbnail: boolean) =>
  drawStoryCover(
    coverTemplates.find(template => template.id === id)!,
    texts,
    measure,
    { thumbnail },
  ).shapes
const specksOf = (shape: Shape) => (shape.kind === 'specks' ? shape.specks : [])

test('a template always gets the same random values', () => {
  const random = coverRandom('letter')
  for (const value of [0.687321, 0.474396, 0.187449]) expect(random()).toBeCloseTo(value, 5)
})

// For `ink` and `grid` the two terms are vertical and horizontal lines: 305 / 15 rounds up to 21
// and 488 / 15 to 33.
test.each([
  ['ink', 133 + 213],
  ['grid', 21 + 33],
  ['mint', 24 * 4],
  ['rain', 24 * 4 + 90 * 3],
  ...['letter', 'sky', 'rose', 'lace', 'baroque', 'film'].map((id): [string, number] => [id, 0]),
])('the grain of %s follows the %i values that its decoration takes', (id, taken) => {
  const random = coverRandom(id)
  for (let count = 0; count < taken; count++) random()
  const grain = shapesOf(id, false).flatMap(specksOf)
  expect(grain[0]).toMatchObject({ box: { x: random() * 305, y: random() * 488 } })
  expect(grain).toHaveLength(1500)
  expect(shapesOf(id, true).flatMap(specksOf)).toEqual(grain.slice(0, 200))
})

// The box is 215 wide. At 22.5 nine characters take 202.5 and a tenth would not fit. At 16.5 the
// 13 letters of the long word take 214.5.
test.each([
  ['keeps its size when it fits', '雨夜', 24, ['雨夜']],
  ['shrinks until it fits', '雨'.repeat(20), 22.5, ['雨'.repeat(9), '雨'.repeat(9), '雨雨']],
  ['shrinks to keep a word whole', 'Ночная бесконечность', 16.5, ['Ночная', 'бесконечность']],
  [
    'is cut at the smallest size',
    '雨'.repeat(300),
    7,
    [...Array<string>(6).fill('雨'.repeat(30)), `${'雨'.repeat(29)}…`],
  ],
])('a title %s', (_, title, size, lines) => {
  const fitted = fitTextInBox(title, box(45, 124, 215, 98), { size: 24, bold: true }, measure)
  expect(fitted).toMatchObject({ font: { size }, lines })
})
