import { expect, test } from 'vitest'
import { storyLanguages } from '../languages'
import { splitMessageBlocks } from '../markup/blocks'
import { cardLabel, cardLabelTranslations } from './labels'
import { presetPanelDsl } from './presets'
import { localizedCardSnippets } from './snippets'

test.each([
  ['zh_Hant_HK', '天氣', '雨聲'],
  ['zh-SG', '天气', '雨声'],
  ['EN_us', 'Weather', 'Light rain'],
  ['pt-BR', 'Tempo', 'Chuvisco'],
  ['es-ES', '天气', 'Light rain'],
  ['', '天气', 'Light rain'],
])('the language "%s" has the label %s and the sample %s', (lang, label, sample) => {
  expect(cardLabel('Weather', lang)).toBe(label)
  expect(localizedCardSnippets(lang)[0].text).toContain(sample)
})

test('a tag that is no concept stays as written', () => {
  expect(cardLabel('Constructor', 'en-US')).toBe('Constructor')
})

test('translating a preset leaves the stored one alone', () => {
  expect(JSON.stringify(presetPanelDsl('inventory', 'en-US'))).toContain('Main hand')
  expect(JSON.stringify(presetPanelDsl('inventory'))).toContain('主手')
})

test.each(storyLanguages.map(({ code }, column) => [code, column] as const))(
  'every snippet shows all its values in %s',
  (lang, column) => {
    expect(Object.values(cardLabelTranslations).every(row => row[column])).toBe(true)
    for (const { text } of localizedCardSnippets(lang)) {
      const [block] = splitMessageBlocks(text, [], {}, { lang })
      if (block.type !== 'panel') throw new Error(`no panel for ${text}`)
      const drawn = JSON.stringify(block.panel.dsl)
      for (const value of block.panel.values) expect(drawn).toContain(`"${value}"`)
      if (!/^(zh|ja)/.test(lang)) expect(drawn).not.toMatch(/[\u4e00-\u9fff]/)
    }
  },
)
