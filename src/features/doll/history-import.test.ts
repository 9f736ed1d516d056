import { expect, test } from 'vitest'
import { fileSizeText, historyFileFault, titlesToImport } from './history-import'

const limit = 15 * 1024 * 1024
test.each([
  ['Notes.TXT', limit, undefined],
  ['chat.rar', limit + 1, 'importAgent.tooLarge'],
  ['log.tar.gz', 9, 'importAgent.unsupportedType'],
  ['txt', 9, 'importAgent.unsupportedType'],
])('validates %s with %i bytes', (name, size, fault) => {
  expect(historyFileFault({ name, size })).toBe(fault)
})

test.each([
  [0, '1 KB'],
  [921_600, '900 KB'],
  [1_048_576, '1.0 MB'],
  [14_994_637, '14.3 MB'],
])('formats %i bytes as %s', (bytes, text) => {
  expect(fileSizeText(bytes)).toBe(text)
})

test('sends titles only when some of the conversations are chosen', () => {
  const [mei, chi, nameless] = ['小满', '阿迟', undefined].map(title => ({ title, messageCount: 1 }))
  const found = [mei, chi, nameless]
  expect(titlesToImport(found, found)).toEqual([])
  expect(titlesToImport(found, [chi, nameless])).toEqual(['阿迟'])
  expect(titlesToImport(found, [nameless])).toBeUndefined()
})
