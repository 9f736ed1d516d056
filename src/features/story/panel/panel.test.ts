/*
 * Exercises the way from a raw tree to a usable panel: validation, pruning, binding, version
 * stamping and the final usability check. Small builders assemble plain-object trees, and tables
 * run them through the real functions without mocks. Validation rows compare the issues in order,
 * so moving a check can break them even when the same problems are found. The last test feeds
 * extreme trees to validation, and to binding followed by the usability check.
 */
import { describe, expect, test } from 'vitest'
import { bindPanelDsl } from './bind'
import { stampPanelDslVersion } from './dsl'
import { prunePanelDsl } from './prune'
import { isPanelUsable } from './usable'
import { validatePanelDsl } from './validate'

const text = { type: 'text', text: 'hi' }
const card = (...children: unknown[]) => ({ type: 'card', children })
/**
 * The ref `map` matches the one approved asset of the usability table below.
 */
const board = (...children: unknown[]) => ({ type: 'board', bg: { ref: 'map' }, children })
const at = { x: 1, y: 2 }
/**
 * `more` is spread last, so a row can override the position or add a tap.
 */
const pin = (id: string, more = {}) => ({ type: 'pin', id, ...at, ...more })
const slot = (child: unknown) => ({ type: 'slot', id: 's', ...at, w: 30, child })
const link = (from: string, to: string) => ({ type: 'link', from, to })
const reveal = (targetId: string) => ({ tap: { type: 'reveal', targetId } })
/**
 * The entries are one and the same object, which works as long as the tested functions do not
 * write to their input.
 */
const times = (count: number, node: object) => Array<object>(count).fill(node)
/**
 * The text is the innermost level and gets `levels - 1` cards around it: `nested(7)` puts it at
 * depth 7, one past the limit, at a path with six `.children[0]`.
 */
const nested = (levels: number) => times(levels - 1, {}).reduce(inner => card(inner), text)

describe('validation', () => {
  // Rows hold a name, a tree and the expected errors. Two of the sums: a card with 121 texts is
  // 122 nodes, so the texts at 119 and 120 are nodes 121 and 122; and 5500 three-byte characters
  // make 16500 bytes, over 16384 although `note` itself has no length check.
  test.each<[string, unknown, string[]]>([
    ['a list as root', [text], ['$ DSL root must be a node object']],
    ['a child that is no node', card('x'), ['$.children[0] Node must be an object']],
    [
      'too many nodes',
      card(...times(121, text)),
      [119, 120].map(n => `$.children[${n}] Node count exceeds 120`),
    ],
    ['too many levels', nested(7), [`$${'.children[0]'.repeat(6)} Depth exceeds 6`]],
    ['size in bytes, not characters', { ...text, note: '雨'.repeat(5500) }, ['$ DSL exceeds 16384 bytes']],
    ['a pin outside a board', pin('a'), ['$ pin is only valid inside board']],
    ['columns as text', { type: 'grid', cols: '3' }, []],
    ['five columns', { type: 'grid', cols: 5 }, ['$.cols Grid cols must be 2, 3, 4']],
    [
      'a frame',
      { type: 'frame', skin: 'tv', ratio: '2:1' },
      ['$.skin Invalid frame skin', '$.ratio Invalid ratio'],
    ],
    [
      'the order within a node',
      card({ type: 'kv', label: 'x'.repeat(201), pad: 'xl', tone: 'red', size: null, tap: { type: 'open' } }),
      [
        '$.children[0].tap.type Unsupported tap action',
        '$.children[0].tone Invalid tone',
        '$.children[0].pad Invalid pad',
        '$.children[0].label Text exceeds 200 characters',
      ],
    ],
    [
      'incomplete taps',
      card({ ...text, tap: { type: 'reveal' } }, { ...text, tap: { type: 'input' } }),
      [
        '$.children[0].tap.targetId Reveal targetId is required',
        '$.children[1].tap.text Input text is required',
      ],
    ],
    [
      "a board's own properties",
      { ...board(...times(41, text)), ratio: 2, bg: { ref: ' ', fit: 'fill' }, tone: 'unchecked' },
      [
        '$.ratio Invalid ratio',
        '$.bg.ref Board background ref is required',
        '$.bg.fit Invalid fit',
        '$.children Board children exceed 40',
      ],
    ],
    [
      'a board in a slot',
      board(slot(board())),
      ['$.children[0].child board cannot be nested', '$.children[0].child Only 1 board is allowed'],
    ],
    ['placeholders before binding', board(pin('a', { x: '$1', y: true, state: '$2' })), []],
    [
      'a zone',
      board({ type: 'zone', y: {}, state: 'maybe', shade: 'dark' }),
      [
        '.x x is required',
        '.y Invalid coordinate',
        '.w w is required',
        '.h h is required',
        '.state Invalid state',
        '.shade Invalid shade',
      ].map(issue => `$.children[0]${issue}`),
    ],
    [
      'a slot',
      board({ ...slot(null), anchor: 'top' }),
      ['$.children[0].anchor Invalid anchor', '$.children[0].child Slot child is required'],
    ],
    [
      'every node after the last allowed zone',
      board(...times(13, { type: 'zone', ...at, w: 1, h: 1 }), text),
      [12, 13].map(n => `$.children[${n}] Zone count exceeds 12`),
    ],
    [
      'too many links',
      board(pin('a'), ...times(21, link('a', 'a'))),
      ['$.children[21] Link count exceeds 20'],
    ],
    ['references to later children', board(link('a', 'b'), pin('a', reveal('s')), pin('b'), slot(text)), []],
    [
      'references, after the walk and after the duplicates',
      card(board(link('a', 's'), pin('a', reveal('gone')), slot(text), pin('a'), { type: 'link' })),
      [
        '$.children[0].children[4] Link requires from and to',
        '$.board.children[3].id Duplicate board id',
        '$.board.children[0] Link references an unknown pin',
        '$.board.children[1].tap Reveal references an unknown slot',
        '$.board.children[4] Link references an unknown pin',
      ],
    ],
  ])('%s', (_, dsl, expected) => {
    const { valid, issues } = validatePanelDsl(dsl)
    expect(issues.map(({ path, message }) => `${path} ${message}`)).toEqual(expected)
    // These rows expect errors only, so validity and an empty list coincide. Warnings would break
    // that and have their own test.
    expect(valid).toBe(!expected.length)
  })

  test('a newer version and an unknown type only warn', () => {
    // 2.7 is floored to 2 in the message. The unknown node is counted but its child is not walked,
    // hence two nodes and a depth of 2.
    expect(validatePanelDsl({ ...card({ type: 'video', children: [text] }), v: 2.7 })).toEqual({
      valid: true,
      issues: [
        {
          level: 'warn',
          path: '$.v',
          message: 'DSL schema v2 is newer than client v1; unknown parts will be skipped',
        },
        { level: 'warn', path: '$.children[0].type', message: 'Unknown node type: video' },
      ],
      stats: { nodes: 2, boards: 0, zones: 0, links: 0, maxDepth: 2 },
    })
  })
})

test('pruning drops unknown nodes and dangling references, and leaves its input alone', () => {
  // The slot goes with its unknown child, which leaves the reveal of `s` without a target. Pin `a`
  // therefore loses its tap, while pin `b` keeps one that names a surviving id. The link to `s`
  // falls because `s` is no pin, and the 7 is no node.
  const dsl = board(
    pin('a', reveal('s')),
    pin('b', reveal('a')),
    slot({ type: 'video' }),
    link('a', 'b'),
    link('a', 's'),
    7,
  )
  // A snapshot as text, since a second reference to the same object would hide a change.
  const before = JSON.stringify(dsl)
  expect(prunePanelDsl(dsl)).toEqual(board(pin('a'), pin('b', reveal('a')), link('a', 'b')))
  expect(JSON.stringify(dsl)).toBe(before)
})

const coord = { format: 'coord', bind: '$1' }
// Rows hold a name, a node, the captures and the expected part of the result, or null for a
// dropped node. Nodes may lack a `type`, since binding does not look at it.
test.each<[string, object, string[], object | null]>([
  ['names, also inside a capture', { text: '{{user}}, $1' }, ['{{char}}'], { text: 'Mia, Yue' }],
  ['a capture is not filled again', { text: '$1$0$9' }, ['$2 $&', 'no'], { text: '$2 $&' }],
  ['an empty field hides its node', { value: '$2' }, ['a'], null],
  ['unless it asks to stay', { value: '$2', hideIfEmpty: false }, ['a'], { value: '' }],
  ['dropped children leave the list', card({ text: '$2' }, text), [], { children: [text] }],
  ['coordinates are clamped', coord, ['130, 40'], { x: 100, y: 40 }],
  ['coordinates with percent signs', coord, ['62%, 38％'], { x: 62, y: 38 }],
  ['one coordinate', coord, ['12,'], null],
  ['three coordinates', coord, ['1,2,3'], null],
  ['bad coordinates of a node that stays', { ...coord, x: 5, hideIfEmpty: false }, ['here'], { x: 5 }],
  ['a state that is no state word', { state: '$1' }, ['yes'], { state: 'off' }],
  ['its fallback', { state: '$1', fallback: 'dim' }, ['yes'], { state: 'dim' }],
  [
    'background and input',
    { bg: { ref: '$1' }, tap: { type: 'input', text: '$1!' } },
    ['a'],
    { bg: { ref: 'a' }, tap: { text: 'a!' } },
  ],
])('binding: %s', (_, node, captures, expected) => {
  const bound = bindPanelDsl(node, captures, { user: 'Mia', char: 'Yue' })
  if (expected) expect(bound).toMatchObject(expected)
  else expect(bound).toBeNull()
})

test('stamping puts the version first and keeps an existing one', () => {
  // Compared as text because `toEqual` ignores key order. A `v` of 0 counts as missing and is
  // overwritten.
  expect(JSON.stringify(stampPanelDslVersion({ type: 'card', v: 0 }))).toBe('{"v":1,"type":"card"}')
  expect(stampPanelDslVersion({ v: 3 })).toEqual({ v: 3 })
})

// The number 0 counts as content, while blank text and a divider do not.
test.each<[string, unknown, boolean]>([
  ['a number is content', card({ type: 'bar', value: 0 }), true],
  ['blank text is not', card({ type: 'text', text: ' ' }, { type: 'divider' }), false],
  ['a board with an approved upload', board(), true],
  ['a board on the cover', { ...board(), bg: { ref: 'cover' } }, false],
])('usable: %s', (_, dsl, usable) => {
  expect(isPanelUsable(dsl, [{ ref: 'map', auditStatus: 'approved' }])).toBe(usable)
})

test('hostile trees are refused without an exception', () => {
  // Plain conversion of this to text or to a number throws a TypeError, because neither method is
  // callable.
  const unconvertible = { toString: 1, valueOf: 1 }
  const odd = {
    v: unconvertible,
    ...board({ type: unconvertible }, pin('a', { x: unconvertible }), { ...coord, bind: unconvertible }),
  }
  for (const dsl of [odd, nested(20_000)]) {
    expect(validatePanelDsl(dsl).valid).toBe(false)
    // Binding cuts the deep tree at 100 levels, which is still over the depth limit of 6.
    expect(isPanelUsable(bindPanelDsl(dsl))).toBe(false)
  }
})
