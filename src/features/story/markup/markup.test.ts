import { describe, expect, test } from 'vitest'
import type { PanelDsl } from '../panel/dsl'
import { buildTagPanelDsl } from './automatic'
import { splitMessageBlocks, splitStreamingBlocks, type MessageBlock } from './blocks'
import { extractRegexPanels, type RegexEntry } from './entries'
import { lintCardTags, listCardRoots, splitAtMarkup } from './grammar'
import { syncRegexEntries } from './sync'

const block = (root: string, fields: Record<string, string>) =>
  `<${root}>${Object.entries(fields)
    .map(([tag, value]) => `<${tag}>${value}</${tag}>`)
    .join('')}</${root}>`
const status = block('Status', { Name: '体力', Value: '72' })
const map = block('Map', { Loc: '62,38', Place: '旧车站', Fog: 'on' })
const entry = (more: Partial<RegexEntry> = {}): RegexEntry => ({
  id: 'own',
  target: status,
  replace: { type: 'text', text: '$1' },
  ...more,
})
const outline = (blocks: MessageBlock[]) =>
  blocks.map(block => (block.type === 'text' ? block.text : `[${block.panel.id} ${block.panel.dsl.type}]`))

test.each([
  [`prose ${status} <かな> 1 < 2`, []],
  ['a</A>', ['tagOrder A 1']],
  ['<A><B x></A></B>', ['tagOrder A 8', 'tagMissing A 0']],
  ['<线索><B>', ['tagMissing 线索 0', 'tagMissing B 4']],
])('lint of %s', (text, issues) => {
  expect(lintCardTags(text).map(({ code, name, index }) => `${code} ${name} ${index}`)).toEqual(issues)
})

test('roots are the outermost tags, each once whatever its case', () => {
  expect(listCardRoots(`<Clue id="1">${status}</Clue> <clue>x</clue> <b and c>y</b> ${map}`)).toEqual([
    'Clue',
    'Map',
  ])
})

describe('entries', () => {
  test.each<[string, Partial<RegexEntry>, string, string[][], string]>([
    [
      'other values, whitespace and field attributes',
      {},
      'a <Status>\n <Name x> 魔力 </Name>\n<Value>9</Value ></Status>',
      [['魔力', '9']],
      'a',
    ],
    [
      'an attribute on the root',
      { target: '<A><B>1</B></A>' },
      '<A x="1"><B>1</B></A>',
      [],
      '<A x="1"><B>1</B></A>',
    ],
    [
      'fixed text is literal',
      { target: '(hp.) <B>1</B>' },
      '(hp.)<B>2</B> (hpx)<B>3</B>',
      [['2']],
      '(hpx)<B>3</B>',
    ],
    [
      'a pattern',
      { pattern: 'HP(\\d+)(!)?' },
      'HP3 and HP4!',
      [
        ['3', ''],
        ['4', '!'],
      ],
      'and',
    ],
    ['any character and escapes', { pattern: '<\\/A>([^]*?)\\u597d' }, '</A>a\nb好!', [['a\nb']], '!'],
    ['a pattern that would backtrack for ever', { pattern: '(.*)*x$' }, status, [], status],
    ['a pattern too large to compile', { pattern: '(x{0,999})'.repeat(48) }, status, [], status],
    ['a pattern too large to run', { pattern: '(.{9}){30}' }, status, [], status],
    ['an invalid pattern', { pattern: '(' }, status, [], status],
    ['a disabled entry', { enabled: false }, status, [], status],
    ['a dropped panel', { replace: { type: 'text', text: '$3' } }, status, [], ''],
  ])('%s', (_, more, text, values, rest) => {
    const result = extractRegexPanels(text, [entry(more)])
    expect(result.panels.map(panel => panel.values)).toEqual(values)
    expect(result.text).toBe(rest)
  })

  test('the first entry takes the block', () => {
    expect(extractRegexPanels(status, [entry(), entry({ id: 'later' })]).panels).toMatchObject([
      { id: 'own', name: '组件', dsl: { text: '体力' } },
    ])
  })

  test('a tree that multiplies a capture beyond any memory gives way to the built-in card', () => {
    const text = block('Status', { Name: '体力', Value: '72', Filler: 'x'.repeat(9000) })
    const hostile = entry({ target: text, replace: { type: 'text', text: '$3'.repeat(90_000) } })
    expect(outline(splitMessageBlocks(text, [hostile]))).toEqual(['[opening_status card]'])
  })

  test('neither a hostile layout nor a hostile pattern takes longer than the time limit of a test', () => {
    const text = block('Note', { A: '1' }).repeat(200)
    const layout = { type: 'col', children: Array(20_000).fill({ type: 'text', text: '$1' }) } as PanelDsl
    const hostile = [
      entry({ target: block('Note', { A: '1' }), replace: layout }),
      entry({ target: block('Note', { A: '1' }), pattern: '(x{0,999})'.repeat(48) }),
    ]
    for (const one of hostile) expect(splitMessageBlocks(text, [one])).toHaveLength(200)
  })

  test('lists of different lengths keep their own items and do not hang the matcher', () => {
    const list = (count: number) => `<Loot>${'<Item>key</Item>'.repeat(count)}</Loot>`
    const blocks = splitMessageBlocks(list(50) + list(70) + list(60))
    expect(blocks.map(block => block.type === 'panel' && block.panel.values.length)).toEqual([50, 70, 60])
  })
})

test('automatic panels follow the tag names', () => {
  const childrenOf = (root: string, fields: Record<string, string>) =>
    buildTagPanelDsl(block(root, fields), '', 'ru-RU')?.children
  expect(childrenOf('Trip', { Fog: 'on', Position2: '1,2' })).toMatchObject([
    { type: 'pin', bind: '$2', label: 'Здесь' },
    { type: 'zone', x: 50, y: 50, w: 100, h: 100, state: '$1' },
  ])
  expect(childrenOf('手机', { Sender: 'a', Time: 'b', Message: 'c' })?.[0].children).toMatchObject([
    { label: 'От кого', tone: 'accent' },
    { label: 'Время', tone: 'ink' },
    { type: 'chip', text: '$3' },
  ])
  expect(childrenOf('Misc', { Mood: 'x'.repeat(40), Notes: 'a', Long: 'x'.repeat(41) })).toMatchObject([
    { type: 'kv', label: 'Mood' },
    { type: 'text' },
    { type: 'text' },
  ])
})

describe('splitting', () => {
  const card = '[opening_status card]'
  const storyCards = { allowedRoots: new Set(['status', 'map', 'letter', 'misc']) }
  const letter = block('Letter', { Title: '给你', Content: '雨'.repeat(900) })
  const tooLarge = block('Misc', { A: '甲', B: '雨'.repeat(6000), C: '' })

  test.each<[string, string, string[], string[]?]>([
    ['prose around a card', ` a\n${status}\nb `, ['a', card, 'b']],
    ['a block with empty fields', `a${block('Status', { Name: ' ' })}b`, ['a', 'b']],
    ['a map without a background', map, ['[opening_map card]']],
    ['a long letter', letter, ['[opening_letter card]']],
    ['a card too large to draw', tooLarge, [`甲\n${'雨'.repeat(6000)}`]],
    ['three cards', status.repeat(3), [card, card, card], [card, card]],
    ['a stray closing tag', 'a</B> b', ['a</B> b'], ['a b']],
    ['an unclosed card', `${status} a <Status>b`, [card, 'a <Status>b'], [card, 'a']],
    ['tags of no card', '<系统提示>雨停了<br><br />', ['<系统提示>雨停了<br><br />'], ['雨停了']],
    ['an opening tag that breaks off', 'a <Stat', ['a <Stat'], ['a']],
    ['a field that breaks off', 'a <Own>b<Clue id="1', ['a <Own>b<Clue id="1'], ['a b']],
    ['a closing tag that breaks off', 'a <Own>b</', ['a <Own>b</'], ['a b']],
    ['signs that are no tags', '（>_<） <3 a <b c >_<', ['（>_<） <3 a <b c >_<']],
  ])('%s', (_, text, whole, streamed = whole) => {
    expect(outline(splitMessageBlocks(text))).toEqual(whole)
    expect(outline(splitStreamingBlocks(text, [], {}, storyCards))).toEqual(streamed)
  })

  test('while a narration is typed, no markup shows and no card is taken back', () => {
    const text = `雨停了。${status}她<br/>回头。${status}`
    const pieces = splitAtMarkup(text)
    const steps = pieces.map((_, index) =>
      outline(splitStreamingBlocks(pieces.slice(0, index + 1).join(''))).join(''),
    )
    steps.forEach((step, index) => expect(steps[index + 1] ?? step).toContain(step))
    expect(steps.at(-1)).toBe(`雨停了。${card}她回头。${card}`)
  })

  test('a root that is not allowed is dropped and does not count', () => {
    const options = { allowedRoots: new Set(['status']), maxPanels: 1 }
    expect(outline(splitStreamingBlocks(map + status + status, [], {}, options))).toEqual([card])
  })

  test.each<[string, Partial<RegexEntry>, string]>([
    ['serves its root', {}, '[own text]'],
    ['of another case does not', { target: status.replaceAll('Status', 'STATUS') }, card],
    ['with other fields does not', { target: block('Status', { Hp: '1' }) }, card],
    ['with an invalid tree does not', { replace: { type: 'pin' } }, card],
  ])('a stored entry %s', (_, more, expected) => {
    expect(outline(splitMessageBlocks(status, [entry(more)]))).toEqual([expected])
  })

  test.each([
    ['approved', '[own board]'],
    ['pending', '[opening_map card]'],
  ])('a map whose background is %s', (auditStatus, expected) => {
    const stored = entry({ target: map, replace: { ...buildTagPanelDsl(map)!, bg: { ref: 'a' } } })
    expect(outline(splitMessageBlocks(map, [stored], {}, { assets: [{ ref: 'a', auditStatus }] }))).toEqual([
      expected,
    ])
  })
})

describe('syncing entries', () => {
  const bg = { ref: 'harbour', fit: 'contain' } as const
  const short = block('Map', { Loc: '1,2' })
  const ownBoard: PanelDsl = { type: 'board', ratio: '1:1', bg }

  test('gives each map one entry with its own id, and other blocks none', () => {
    const entries = syncRegexEntries(map + status + short + block('Trip', { Coord: '1,2' }), [])
    expect(entries).toMatchObject([
      { name: 'Map', target: map, mode: 'template', enabled: true },
      { name: 'Trip' },
    ])
    expect(entries[0].id).not.toBe(entries[1].id)
    expect(syncRegexEntries(map, entries)).toEqual([entries[0]])
  })

  test('a generated board follows new fields and keeps what the author set', () => {
    const [first] = syncRegexEntries(short, [], () => 'm', 'de-DE')
    const stored = [{ ...first, enabled: false, summary: 'mine', replace: { ...first.replace, bg } }]
    const before = JSON.stringify(stored)
    expect(syncRegexEntries(map, stored)).toEqual([
      { ...stored[0], target: map, sample: map, replace: { ...buildTagPanelDsl(map), bg } },
    ])
    expect(JSON.stringify(stored)).toBe(before)
  })

  test.each(['custom', 'template'] as const)('a %s board that the author changed is kept', mode => {
    expect(syncRegexEntries(map, [entry({ target: short, mode, replace: ownBoard })])).toMatchObject([
      { id: 'own', mode, target: map, replace: ownBoard },
    ])
  })

  test('entries of one map merge at the place of the first', () => {
    const stored = [
      entry({ id: 'named', name: ' MAP ', target: '', replace: ownBoard }),
      entry(),
      entry({ id: 'rooted', target: short }),
    ]
    expect(syncRegexEntries(map, stored)).toMatchObject([
      { id: 'rooted', replace: { ratio: '4:3', bg } },
      { id: 'own' },
    ])
  })

  test('a half-typed tag changes nothing', () => {
    const stored = [entry({ target: map, replace: ownBoard })]
    expect(syncRegexEntries(map.replace('</Map>', '</Ma'), stored)).toEqual(stored)
  })

  test('a renamed map starts afresh', () => {
    const entries = syncRegexEntries(
      map.replaceAll('Map', 'Board'),
      [entry({ target: map, replace: ownBoard })],
      () => 'new',
    )
    expect(entries).toMatchObject([{ id: 'new', replace: { bg: { ref: '' } } }])
  })
})
