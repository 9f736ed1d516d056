import { expect, test } from 'vitest'
import { importPrompt } from './drafting'
import { readStoryMarkdown, writeStoryMarkdown } from './markdown'
import { templateScripts } from './templates'

test.each(Object.entries(templateScripts))('%s survives being written and read', (_, script) => {
  const read = readStoryMarkdown(writeStoryMarkdown(script))
  expect({ ...script, tone: [] }).toMatchObject(read!)
})

test.each(['zh-CN', 'ru-RU'])('the example in the %s prompt is read, also fenced and with CRLF', lang => {
  const prompt = importPrompt('otome', lang).copyPrompt!
  const script = readStoryMarkdown(`Here you are:\n\`\`\`md\n${prompt}\n\`\`\``.replaceAll('\n', '\r\n'))
  expect(script).toMatchObject({ lang, chapters: [] })
  expect(script!.characters.at(-1)).toMatchObject({ cast: 'reader', castable: false })
  expect(script!.openingMarkup).toMatch(/>$/)
})
