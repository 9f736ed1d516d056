import { expect, test } from 'vitest'
import { storyFacts, type FactSources } from './facts'

const rules = (...ids: string[]) =>
  ids.map(id => ({ id, target: '', replace: { type: 'card' as const }, enabled: id !== 'disabled' }))
const themes = {
  detail: { panelTheme: { from: 'detail' } },
  document: { content: { panelTheme: { from: 'script' } } },
}

test.each<[string, Partial<FactSources>, object]>([
  [
    'empty texts and 0 give way to a later record',
    {
      state: { story: { title: '' }, chapterCount: 0, chapterTitle: '章' },
      detail: { title: '书', script: { chapters: [1, 2] } },
    },
    { title: '书', chapterCount: 2 },
  ],
  ['the setting wins', { state: { opening: '甲', storySetting: { opening: '乙' } } }, { opening: '乙' }],
  [
    'an empty list of rules counts',
    { state: { regexEntries: [] }, detail: { regexPanels: rules('a') } },
    { rules: [] },
  ],
  [
    'rules that are switched off are dropped',
    { state: { regexOff: ['b'] }, detail: { regexEntries: rules('a', 'b', 'disabled') } },
    { rules: [{ id: 'a' }] },
  ],
  ['a list is no theme', { ...themes, state: { panelTheme: [] } }, { theme: { from: 'detail' } }],
  ["a trial has the draft's theme", { ...themes, isTrial: true }, { theme: { from: 'script' } }],
])('%s', (_, sources, facts) => {
  expect(storyFacts({ isTrial: false, ...sources })).toMatchObject(facts)
})
