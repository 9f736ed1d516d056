import { expect, test } from 'vitest'
import { splitMessageBlocks } from '../markup/blocks'
import { lintCardTags, listCardBlocks } from '../markup/grammar'
import { presetsFor, storyPresets } from './presets'

test.each(storyPresets)('every card of $id is drawn as a panel', ({ content, lang }) => {
  const text = `${content.opening}\n${content.openingMarkup}`
  const panels = splitMessageBlocks(text, [], {}, { lang }).filter(block => block.type === 'panel')
  expect(lintCardTags(text)).toEqual([])
  expect(panels).toHaveLength(listCardBlocks(text).length)
})

test.each([
  ['chapter-beat', 'zh-CN', ['cafe', 'airport', 'cinema', 'changan', 'lighthouse']],
  ['chapter-beat', 'en-US', ['lighthouse', 'cafe', 'airport', 'cinema', 'changan']],
  ['otome', 'zh-CN', []],
])('%s in %s is offered %j', (engine, lang, slugs) => {
  expect(presetsFor(engine, lang).map(({ id }) => id)).toEqual(slugs.map(slug => `preset:${slug}`))
})
