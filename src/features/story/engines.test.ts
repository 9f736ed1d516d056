import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { engineText } from './engines'

beforeAll(() => loadTexts('zh-CN'))

test("an engine's text is empty where the caller must fall back", () => {
  expect(engineText('chapter-beat', 'name')).toBe('快捷剧本')
  expect(engineText('chapter-beat', 'phSeed')).toBe('')
  expect(engineText('sandbox', 'name')).toBe('')
})
