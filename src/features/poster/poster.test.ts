import { beforeAll, expect, test } from 'vitest'
import { paletteOf } from '@/features/share/poster-palette'
import { loadTexts } from '@/texts'
import type { Drawing } from '@/utils/drawing'
import { readShareRecord, type PosterContext } from './poster'
import { layOutVaultPoster } from './vault-poster'
import { layOutWacalPoster, type WacalPosterData } from './wacal-poster'

beforeAll(() => loadTexts('zh-CN'))

const context = (long: boolean): PosterContext => ({
  long,
  palette: paletteOf('day'),
  measure: (text, { size }) => text.length * size,
  owner: '栗子',
  qr: {},
})
const textsOf = ({ shapes }: Drawing) => shapes.flatMap(shape => (shape.kind === 'text' ? shape.text : []))

test.each([
  [{ shareUrl: 'a' }, { link: 'a', qr: '' }],
  [{ data: { data: { url: 'a', qrCode: 'iVBOR' } } }, { link: 'a', qr: 'data:image/png;base64,iVBOR' }],
  [{ data: { data: { data: { url: 'a' } } } }, { link: '', qr: '' }],
  [{ qr_url: 'HTTPS://x/q.png' }, { link: '', qr: 'HTTPS://x/q.png' }],
  [undefined, { link: '', qr: '' }],
])('the share record %j gives %j', (result, record) => {
  expect(readShareRecord(result)).toEqual(record)
})

test.each([
  [false, 5, 374, 0],
  [true, 0, 374, 0],
  [true, 2, 546, 2],
  [true, 9, 866, 6],
])('a vault poster (long: %s) of %i items is %i high and names %i of them', (long, length, height, named) => {
  const items = Array.from({ length }, () => ({ name: '一二三四五六七八九' }))
  const drawing = layOutVaultPoster({ type: 'vault', items }, [], context(long))
  expect(drawing.height).toBe(height)
  expect(textsOf(drawing).filter(text => text === '一二三四五六')).toHaveLength(named)
})

test.each([
  ['栗子', '栗子的 8 月娃历', 24],
  ['住在三楼的人', '住在三楼的人的 8 月娃历', 16],
])('the calendar poster of %s is titled "%s" in size %i', (owner, text, size) => {
  const { shapes } = layOutWacalPoster({ type: 'wacal', month: '8' }, { ...context(false), owner })
  expect(shapes.find(({ kind }) => kind === 'text')).toMatchObject({ text, font: { size } })
})

test('the long calendar poster has the grid, the dolls and all milestones; the short one only the last', () => {
  const month: WacalPosterData = {
    type: 'wacal',
    month: '8',
    weekLabels: ['too', 'few'],
    cells: [...Array<null>(6).fill(null), ...Array.from({ length: 31 }, (_, n) => ({ d: n + 1 }))],
    dolls: [{ name: '月见' }],
    milestones: [{ title: '初见' }, { title: '百日', content: '第一百天' }],
  }
  const [long, short] = [true, false].map(long => layOutWacalPoster(month, context(long)))
  expect([long.height, short.height]).toEqual([76 + 258 + 74 + 80 + 174 + 88, 76 + 74 + 112 + 88])
  const parts = ['日', '31', '月见', '初见', '百日']
  expect(parts.filter(text => textsOf(long).includes(text))).toEqual(parts)
  expect(parts.filter(text => textsOf(short).includes(text))).toEqual(['百日'])
})
