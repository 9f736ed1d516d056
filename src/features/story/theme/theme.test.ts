/*
 * Follows theme variables from raw input to CSS: first the checks of names and values, then the
 * choice of pictures and sheet cells, then the finished style with its converted lengths, and last
 * the backing of cards. Most cases are plain input and output, so the tests share no state and can
 * run in any order.
 */
import { expect, test } from 'vitest'
import { cardBacking } from './backing'
import { themePacks } from './packs'
import { panelThemeStyle, resolveThemeVars } from './resolve'
import { sanitizeThemeVars } from './sanitize'

// The accepted values carry no outer spaces, because they are compared with the output unchanged.
// The refused ones are strings within the length limit of their type; otherwise the reason would
// be "invalid-type" or "invalid-length" instead of the form's own.
test.each<[token: string, type: string, accepted: unknown[], refused: string[]]>([
  [
    'ink',
    'color',
    ['#abc', '#ABCD', '#aabbccdd', 'rgba( 0, 0 ,0, .5 )', 'HSL(200deg, 50%, 40%)', 'currentColor'],
    ['red', '#abcde', 'rgba(0,0,0,1.0)', 'rgb(0 0 0)', 'hsl(1,2,3)', '#fff;top:0'],
  ],
  [
    'gap-sm',
    'length',
    [0, '12rpx', '1.125em', '9999%'],
    ['12', '-1px', '.5em', '10000px', '1vw', 'calc(1px)'],
  ],
  ['dim-opacity', 'number', [0.3, '1', '.125'], ['1.0', '2', '.1234']],
  [
    'card-bg',
    'gradient',
    ['linear-gradient(90deg, #fff, rgba(0,0,0,.5) 40%)', 'repeating-conic-gradient(red, blue)'],
    [
      '#fff',
      'linear-gradient(red, red), URL (a)',
      'linear-gradient(var(--a), red)',
      'linear-gradient(red, red), -webkit-image-set(a)',
      'linear-gradient(red, red), u\\72l(a)',
      'linear-gradient(red, red), src("//a")',
    ],
  ],
  [
    'sheet',
    'image',
    ['ref:cover', 'ref:story/a-1.png'],
    ['cover', 'ref:avatar:x', 'ref://evil.test/a', 'url(a)'],
  ],
  [
    'card-shadow',
    'shadow',
    ['0 8rpx 20rpx rgba(0,0,0,.3), inset 0 0 0 1px #fff', '-1.25em 0'],
    ['0', '0 0, 0 0, 0 0', '0 0 0 0 0', '0 1000px', '0 0 red', '0 0 url(a)'],
  ],
  ['sheet-grid', 'grid', ['2x3', '99X1'], ['0x1', '02x2', '100x1']],
  ['send-cell', 'cell', ['0,99'], ['0, 1', '1', '100,0']],
])('values of --spn-%s', (token, type, accepted, refused) => {
  const name = `--spn-${token}`
  for (const value of accepted)
    expect(sanitizeThemeVars({ [name]: value }).vars).toEqual({ [name]: String(value) })
  // The second argument of `expect` names the failing value in the report.
  for (const value of refused)
    expect(sanitizeThemeVars({ [name]: value }), value).toEqual({
      vars: {},
      rejected: [{ name, reason: `invalid-${type}` }],
    })
})

test('names, value types and lengths are checked before the form', () => {
  // 16 + 45 × 5 + 4 = 245 characters, just over the 240 for gradients. The form itself would fit,
  // so only the length can refuse it.
  const long = `linear-gradient(${'red, '.repeat(45)}red)`
  // The expected reasons follow the order of these keys. "toString" shows that a name inherited by
  // plain objects does not count as a token.
  const { vars, rejected } = sanitizeThemeVars({
    ' --spn-ink ': ' #abc ',
    toString: '0',
    '--spn-card-img': '0',
    '--spn-dim': ['#abc'],
    '--spn-bad': ' ',
    '--spn-card-bg': long,
  })
  expect(vars).toEqual({ '--spn-ink': '#abc' })
  expect(rejected.map(({ reason }) => reason)).toEqual([
    'unknown-token',
    'unknown-token',
    'invalid-type',
    'invalid-length',
    'invalid-length',
  ])
  expect(sanitizeThemeVars(['#abc'])).toEqual({ vars: {}, rejected: [] })
})

test('every pack passes the checks', () => {
  // Collects the rejections rather than a count, so a failure shows the name and the reason.
  expect(themePacks.flatMap(pack => sanitizeThemeVars(pack.vars).rejected)).toEqual([])
})

test('surfaces take their cells of the sheet; a card outside the grid takes its own picture', () => {
  // The grid is rows by columns and a cell is row, column, both from 0. In "2x4" the cell "1,1"
  // lies at 1/3 across and 1/1 down, hence "33.33% 100%". "0,4" is past the last column and "2,0"
  // past the last row; the send button has no picture of its own, so it gets no variables at all.
  const vars = {
    '--spn-sheet': 'ref:s',
    '--spn-sheet-grid': '2x4',
    '--spn-input-cell': '1,1',
    '--spn-send-cell': '0,4',
    '--spn-card-cell': '2,0',
    '--spn-card-image': 'ref:c',
  }
  const resolveAsset = (ref: string) => `/${ref}`
  expect(resolveThemeVars(vars, { resolveAsset })).toEqual({
    '--spn-input-img': 'url("/s")',
    '--spn-input-size': '400% 200%',
    '--spn-input-pos': '33.33% 100%',
    '--spn-card-img': 'url("/c")',
    '--spn-card-size': 'cover',
    '--spn-card-pos': 'center',
  })
  // A grid of one cell has no distance to divide by, and its position is 0%. The card now fits the
  // sheet, which takes precedence over its own picture.
  expect(
    resolveThemeVars({ ...vars, '--spn-sheet-grid': '1x1', '--spn-card-cell': '0,0' }, { resolveAsset }),
  ).toEqual({
    '--spn-card-img': 'url("/s")',
    '--spn-card-size': '100% 100%',
    '--spn-card-pos': '0% 0%',
  })
})

test.each([
  ['is under review', { auditStatus: 'pending' }],
  ['was withdrawn', { available: false }],
  ['has another ref', { ref: 'b' }],
  ['has a URL that would end the CSS string', { url: 'https://cdn.test/a"),url("//evil.test' }],
])('no picture from an asset that %s', (_, more) => {
  // `more` comes last so that it overrides one field of an otherwise usable asset.
  const asset = { ref: 'a', url: 'https://cdn.test/a', auditStatus: 'approved', ...more }
  expect(panelThemeStyle({ '--spn-card-image': 'ref:a' }, [asset])).toEqual({})
})

test('an upload that is named like a built-in picture still needs approval', () => {
  const asset = { ref: 'cover', url: 'https://cdn.test/a', auditStatus: 'pending' }
  expect(panelThemeStyle({ '--spn-card-image': 'ref:cover' }, [asset])).toEqual({})
})

test('rpx becomes a CSS length in shadows and filters, but not in a URL', () => {
  // Shadow lengths are clamped to 32px either way, a blur only from above. The URL contains "2rpx"
  // to show that it stays as it is.
  const theme = {
    '--spn-card-shadow': '0 -1.5rpx 2px #000',
    '--spn-card-blur': '26rpx',
    '--spn-card-image': 'ref:a',
  }
  expect(
    panelThemeStyle(theme, [{ ref: 'a', url: 'https://cdn.test/2rpx', auditStatus: 'approved' }]),
  ).toMatchObject({
    '--spn-card-shadow': '0 clamp(-32px, calc(-1.5 * var(--rpx)), 32px) clamp(-32px, 2px, 32px) #000',
    '--spn-card-filter': 'blur(min(calc(26 * var(--rpx)), 64px))',
    '--spn-card-img': 'url("https://cdn.test/2rpx")',
  })
})

// Light ink by day and dark ink by night need a backing. `as const` keeps the page a literal type
// instead of a string.
test.each([
  ['#eef3f8', 'day', true],
  ['#eef3f8', 'night', false],
  ['rgb(30, 30, 30)', 'night', true],
  ['transparent', 'night', false],
] as const)('cards with the ink %s by %s get a backing: %s', (ink, page, expected) => {
  expect(!!cardBacking({ '--spn-ink': ink }, page)).toBe(expected)
})
