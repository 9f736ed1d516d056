/*
 * Checks the rules of the story editor on plain data, without mounting a page. Partial scripts go
 * through `normalize`, which fills what a case leaves out, and then through the functions for
 * gaps, edits, quotas and widths. Many expected messages are fragments of Chinese texts, so the
 * zh-CN texts are loaded before the tests run.
 */
import { beforeAll, expect, test } from 'vitest'
import { reactive } from 'vue'
import { normalize } from '@/features/story/script'
import { loadTexts } from '@/texts'
import {
  addCharacter,
  appendBlock,
  dropChapter,
  giveToReader,
  moveChapter,
  removeCharacter,
  toggleFork,
} from './edits'
import { createGaps, firstBeatError } from './gaps'
import { displayWidth } from './header/display-width'
import { readQuota } from './quotas'

beforeAll(() => loadTexts('zh-CN'))

/**
 * A complete beat and, below, a complete role. Cases spread or shorten them, so an error comes
 * from what the case changes.
 */
const beat = { what: '下雨', until: '雨停' }
const role = { name: '她', setting: '守灯人' }
/**
 * Each card has its own outer name, C0, C1 and so on, because the limit is on kinds: 6 pass and 7
 * are reported.
 */
const cards = (count: number) => Array.from({ length: count }, (_, n) => `<C${n}><A>1</A></C${n}>`).join('')
const otome = { readerPlaysRole: true, hasChapters: false }

function gapsOf(content: object, engine: object = {}) {
  // These defaults leave step 1 without gaps, so a case for step 2 or 3 finds its own step as the
  // first blocking one. `content` is spread last and can blank them again.
  const script = normalize({ title: '灯', subtitle: '夜', cover: 'a', opening: '开场', ...content })
  // Reactive, because the blank-chapter test writes through `story` and expects the gaps to
  // follow.
  const story = reactive({
    script,
    engine: '',
    hasChapters: true,
    readerPlaysRole: false,
    primaryMax: 3,
    ...engine,
  })
  return { story, gaps: createGaps(story, { cardUsage: 200 }) }
}

// Each row holds the step, the script, the engine's overrides and the expected messages by path.
// An empty last object means no gap on that step and no blocking step at all.
test.each([
  [1, { opening: '' }, { hasChapters: false }, { opening: '起点必填' }],
  [1, { openingMarkup: '<A><B>1</B>' }, {}, { openingMarkup: '缺少 </A>' }],
  [1, { openingMarkup: cards(6) }, {}, {}],
  [1, { openingMarkup: cards(7) }, {}, { openingMarkup: '6 种' }],
  [1, { openingMarkup: '卡'.repeat(201) }, {}, { openingMarkup: '200 字' }],
  [
    2,
    { chapters: [{ title: '一', beats: [beat, {}, { ...beat, fork: true }] }] },
    {},
    { 'chapter[0].closing': '收束点', 'chapter[0].beats': '2 拍' },
  ],
  [2, { chapters: [{ title: '一' }] }, { hasChapters: false }, {}],
  [
    3,
    { characters: [{}, { brief: '同桌' }] },
    {},
    { 'character[1].name': '名字', 'character[1].setting': '设定' },
  ],
  [3, { characters: Array(4).fill(role) }, {}, { characters: '不超过 3 个' }],
  [3, { characters: [{ name: '她' }] }, otome, { readerRole: '留给读者' }],
  [3, { characters: [{}, { name: '你', cast: 'reader' }] }, otome, { characters: '可攻略' }],
] as const)('gaps of step %i, case %#', (step, content, engine, expected) => {
  const { gaps } = gapsOf(content, engine)
  const messages = Object.entries(expected).map(([path, part]) => [path, expect.stringContaining(part)])
  // Comparing the spread entries also fixes their order and rules out further messages.
  expect([...gaps.of(step)]).toEqual(messages)
  expect(gaps.firstBlockingStep()).toBe(messages.length ? step : undefined)
})

test('a blank chapter is marked on its step, and blocks only once something is written in it', () => {
  const { story, gaps } = gapsOf({ chapters: [{}] })
  expect([gaps.of(2).size, gaps.missingCount]).toEqual([3, 0])
  // The title fills one of the three gaps, and the two that remain now count as missing.
  story.script.chapters[0].title = '一'
  expect([gaps.of(2).size, gaps.missingCount]).toEqual([2, 2])
})

// Beats are numbered from 1, a text of spaces counts as unwritten, and the blank option in the
// first row is ignored because that beat is no fork.
test.each([
  [[beat, { ...beat, options: [{}] }], ''],
  [[beat, { what: ' ' }], '第 2 拍：还没写这一拍发生什么'],
  [[{ what: '下雨' }, {}], '第 1 拍：还没写结束条件'],
  [[{ ...beat, fork: true, options: Array(5).fill({ text: '留' }) }], '第 1 拍：岔口要 2 ~ 4 个选项'],
  [[{ ...beat, fork: true, options: [{ text: '留' }, { text: ' ' }] }], '第 1 拍：岔口选项还有没写完的'],
])('the first error of the beats %j', (beats, expected) => {
  expect(firstBeatError(normalize({ chapters: [{ beats }] }).chapters[0])).toBe(expected)
})

test('only the first chapter is without an interval after a move or a removal', () => {
  const { chapters } = normalize({
    chapters: [{ title: 'A' }, { title: 'B', interval: 'daily' }, { title: 'C', interval: 'daily' }],
  })
  const order = () => chapters.map(({ title, interval }) => `${title} ${interval}`)
  moveChapter(chapters, 1, -1)
  // Moving the first chapter further up changes nothing. The move before it cleared B's interval
  // and gave A, no longer first, 'continuous'.
  moveChapter(chapters, 0, -1)
  expect(order()).toEqual(['B ', 'A continuous', 'C daily'])
  dropChapter(chapters, 0)
  expect(order()).toEqual(['A ', 'C daily'])
})

test('a fork gets two options and keeps what was written in them', () => {
  const [fork] = normalize({ chapters: [{ beats: [{ options: [{ text: '留' }] }] }] }).chapters[0].beats
  // On, off and on again: switching off must not lose the written option, and switching on again
  // must not add a third.
  for (let times = 0; times < 3; times++) toggleFork(fork)
  expect(fork).toMatchObject({ fork: true, options: [{ text: '留' }, { text: '' }] })
})

test('there is always a role, at most one for the reader, and no primary one over the limit', () => {
  const { characters } = normalize({ characters: [role] })
  // Removing the only role leaves a blank one, so the role added next is the second and, with a
  // limit of 1, not primary.
  removeCharacter(characters, 0)
  addCharacter(characters, 1)
  giveToReader(characters, 0)
  giveToReader(characters, 1)
  expect(characters).toMatchObject([
    { name: '', cast: 'model', castable: false, primary: true },
    { cast: 'reader', castable: false, primary: false },
  ])
})

test.each([
  [[0, 5], Infinity],
  [['300', 5], 300],
  [[-1, 5], 5],
  [[null, '', 'many', undefined], 2000],
])('the benefits %j give the quota %d', (values, expected) => {
  expect(readQuota(values, 2000)).toBe(expected)
})

test('a snippet follows after exactly one blank line', () => {
  // Trailing spaces and newlines are cut before the gap is added. An empty text gets no gap.
  expect(['', '雨 \n\n\n'].map(text => appendBlock(text, '<A/>'))).toEqual(['<A/>\n', '雨\n\n<A/>\n'])
})

test('narrow characters count half', () => {
  // Three narrow letters make 1.5, which rounds up to 2. The emoji counts as one wide character
  // although it takes two UTF-16 units.
  expect(['雨夜。', 'abc', '😀か'].map(displayWidth)).toEqual([3, 2, 2])
})
