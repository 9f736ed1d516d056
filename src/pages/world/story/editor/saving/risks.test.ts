/*
 * Checks how a moderation refusal is traced back to the editor: its segments are read, their paths
 * located and the refused words marked. The fixture mixes blank and written items, because a
 * refusal counts only the items that were sent while the editor's positions include the blank
 * ones.
 */
import { beforeAll, expect, test } from 'vitest'
import { ApiError } from '@/api/errors'
import { normalize } from '@/features/story/script'
import { loadTexts } from '@/texts'
import { placeOf, readRiskSegments, riskPartsOf } from './risks'

beforeAll(() => loadTexts('zh-CN'))

const refusal = (data: unknown, code = 55005) => new ApiError(200, { code, msg: '', data }, '')
const withBlanks = () =>
  normalize({
    relations: '旧识',
    bans: ['', 'x', ' ', 'y'],
    characters: [{}, { brief: '同桌' }],
    chapters: [
      { title: 'A' },
      {},
      {
        title: 'B',
        avoid: [' ', '雪'],
        beats: [{}, { until: '雨停', options: [{ text: '留', hint: '近' }] }],
      },
    ],
  })

// `bans[1]` is the second filled ban. Positions 1 and 3 are filled, so it becomes `bans[3]`,
// labelled 4. Beats and options keep their index.
test.each([
  ['relations', { step: 3, label: '开场时的关系', value: '旧识' }],
  ['bans[1]', { step: 3, label: '禁则4', value: 'y' }],
  ['character[0].brief', { step: 3, label: '角色2 · 身份', value: '同桌' }],
  ['chapter[1].title', { step: 2, label: '第3章 · 标题', value: 'B' }],
  ['chapter[1].avoid[0]', { step: 2, label: '第3章 · 不要产出2', value: '雪' }],
  ['chapter[1].beat[1].until', { step: 2, label: '第3章 · 第2拍 · 直到', value: '雨停', beatsChapter: 2 }],
  ['chapter[1].beat[1].option[0]', { step: 2, label: '第3章 · 第2拍 · 选项1', value: '留', beatsChapter: 2 }],
  [
    'chapter[1].beat[1].option[0].hint',
    { step: 2, label: '第3章 · 第2拍 · 选项1 · 提示', value: '近', beatsChapter: 2 },
  ],
  ['chapter[7].beat[0].what', { step: 2, label: '第8章 · 第1拍 · 发生什么' }],
  ['constructor', { step: 1 }],
  ['regexEntries[0].name', { step: 1 }],
])('the refused path %s is found among the blank items', (path, place) => {
  const script = withBlanks()
  const [segment] = readRiskSegments(refusal([{ path, text: '…' }]), script)
  // `toEqual` ignores undefined properties, so the vanished chapter 8 needs no `value` here.
  expect(placeOf(segment.path, script)).toEqual(place)
})

test.each([
  [
    refusal([null, { text: '' }, { text: 3 }, { text: '雨', words: ['', '雨'] }]),
    [{ path: '', label: '', text: '雨', words: ['雨'] }],
  ],
  [refusal({ text: '雨' }), []],
  [refusal([{ text: '雨' }], 500), []],
])('only usable segments of a refusal count, case %#', (error, expected) => {
  expect(readRiskSegments(error, withBlanks())).toEqual(expected)
})

// The longer word wins where both fit, case is ignored, and the dot is literal, so 'axb' stays
// unmarked.
test.each([
  ['雨夜里下雨', ['雨', '雨夜'], '[雨夜]里下[雨]'],
  ['A.b axb', ['a.B'], '[A.b] axb'],
  ['整段', [], '[整段]'],
])('marks in %s the words %j', (text, words, expected) => {
  const parts = riskPartsOf({ text, words })
  expect(parts.map(part => (part.hit ? `[${part.text}]` : part.text)).join('')).toBe(expected)
})
