import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { buildContent, chapterLength, fingerprintOf, hasText, normalize } from './script'

beforeAll(() => loadTexts('zh-CN'))

const options = [{ text: '留', hint: '近' }]

test.each([
  [
    'nothing',
    null,
    { lang: 'zh-CN', tone: expect.arrayContaining(['温柔']), chapters: [], characters: [{ name: '' }] },
  ],
  ['an old role', { role: '守灯人', mood: '倦' }, { characters: [{ setting: '守灯人', primary: true }] }],
  ['an old mood', { characters: [], mood: '倦' }, { characters: [{ setting: '倦' }] }],
  [
    'a reader',
    { characters: [{ id: 'a', cast: 'reader', castable: true }] },
    { characters: [{ id: 'a', castable: false }] },
  ],
  [
    'bare chapters',
    { chapters: [{ interval: 'daily' }, null] },
    { chapters: [{ interval: 'daily', beats: [{ what: '' }] }, { interval: 'continuous' }] },
  ],
  [
    'fields of the wrong kind',
    { title: {}, bans: 'x', chapters: 3, perms: { vault: 1 }, panelTheme: { color: 'red' } },
    { title: '', bans: [], chapters: [], perms: { wacal: false, vault: true }, panelTheme: {} },
  ],
  [
    'too many entries',
    { regexEntries: Array(25).fill({ mode: 'system' }) },
    {
      regexEntries: Array(20).fill({ mode: 'template', enabled: true, id: expect.stringMatching(/^regex_/) }),
    },
  ],
])('normalises %s', (_, loaded, expected) => {
  expect(normalize(loaded)).toMatchObject(expected)
})

test('saves no blank items, and leaves the edited script as it is', () => {
  const script = normalize({
    title: ' 灯 ',
    era: ' 唐 ',
    bans: [' x', ' '],
    characters: [{ name: ' ' }, { brief: '同桌' }],
    chapters: [
      { avoid: [' '] },
      { title: '一', avoid: ['', 'y'], beats: [{ options }, { fork: true, options }] },
    ],
  })
  const before = JSON.stringify(script)
  expect(buildContent(script)).toMatchObject({
    title: ' 灯 ',
    era: '唐',
    bans: [' x'],
    characters: [{ brief: '同桌' }],
    chapters: [{ title: '一', avoid: ['y'], beats: [{ options: [] }, { options }] }],
  })
  expect(JSON.stringify(script)).toBe(before)
  expect(chapterLength(script.chapters[1])).toBe(6)
})

test('the fingerprint changes with the content, not with blank items, a generated id or the service’s form', () => {
  const openingMarkup = '<MapData><Location>巷口</Location><X>1</X><Y>2</Y></MapData>\n'
  const script = normalize({ title: '灯 ', openingMarkup })
  expect(buildContent(script).regexEntries).toHaveLength(1)
  expect(fingerprintOf({ ...buildContent(script), bans: [''] })).toBe(fingerprintOf(script))
  const sentBack: unknown = JSON.parse(JSON.stringify(buildContent(script)), (_, value) =>
    typeof value === 'string' ? value.trim() || null : value,
  )
  expect(fingerprintOf(normalize(sentBack))).toBe(fingerprintOf(script))
  expect(fingerprintOf({ ...script, era: '唐' })).not.toBe(fingerprintOf(script))
})

test.each([
  [{ cover: 'a.jpg', openingMarkup: '卡', title: ' ' }, false],
  [{ era: '唐' }, true],
  [{ characters: [{ brief: '同桌' }] }, true],
  [{ chapters: [{ beats: [{ fork: true }] }] }, true],
])('%j has text: %s', (content, expected) => {
  expect(hasText(normalize(content))).toBe(expected)
})
