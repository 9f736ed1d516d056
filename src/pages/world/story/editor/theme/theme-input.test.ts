import { beforeAll, expect, test } from 'vitest'
import { themePacks } from '@/features/story/theme/packs'
import { loadTexts } from '@/texts'
import { packVars, parseThemeDraft, toggleAsset } from './theme-input'

beforeAll(() => loadTexts('zh-CN'))

test.each([
  [' \n', {}],
  ['{ "--spn-ink": "#000", "--spn-dim-opacity": 0.3 }', { '--spn-ink': '#000', '--spn-dim-opacity': '0.3' }],
])('%j is accepted', (draft, vars) => expect(parseThemeDraft(draft)).toEqual({ vars }))

test.each([
  ['{ "--spn-ink": ', 'JSON 格式不正确'],
  ['null', '例如 { "--spn-ink": "#4a3a42" }'],
  ['[]', '最外层必须是'],
  ['{ "--spn-ink": "#000", "--spn-card": "url(x)" }', '--spn-card 的变量名'],
  ['{ "a": 1, "b": 1, "c": 1, "d": 1 }', 'a, b, c 等 4 项 的变量名'],
])('%j is refused as a whole', (draft, error) =>
  expect(parseThemeDraft(draft)).toEqual({ error: expect.stringContaining(error) as string }),
)

test('the photo pack takes the picture, and a toggle removes one use of it', () => {
  const picture = { ref: 'story/1.png' }
  const vars = packVars(
    themePacks.find(({ id }) => id === 'photo')!,
    picture,
  )
  const toggled = toggleAsset(vars, '--spn-sheet', picture)
  expect(toggled['--spn-card-image']).toBe('ref:story/1.png')
  expect(toggled).not.toHaveProperty('--spn-sheet')
  expect(toggleAsset(toggled, '--spn-sheet', picture)).toEqual(vars)
})
