/*
 * Checks the helpers that name an audio file for the upload and describe its size and name on
 * screen.
 */
import { expect, test } from 'vitest'
import { formatFileName, formatFileSize, renameForUpload } from './audio-files'

test.each([
  ['Take.One.WAV', 'wav'],
  ['a./../../shared_prefs/login', 'mp3'],
  ['no-extension', 'mp3'],
  ['ends.', 'mp3'],
])('%s is uploaded as a plain .%s file', (name, extension) => {
  // The digits come from the clock, so the pattern leaves them open. Its anchors ensure that only
  // the extension survives from the chosen name.
  expect(renameForUpload(new Blob(), name, 'voice').name).toMatch(new RegExp(`^voice_\\d+\\.${extension}$`))
})

test('sizes drop trailing zeros', () => {
  expect([0, 1, 1536, 20_971_520].map(formatFileSize)).toEqual(['0 B', '1 B', '1.5 KB', '20 MB'])
})

test.each([
  ['my_favourite_song_2024.mp3', 'my_favouri...2024.mp3'],
  ['fifteen_letters.quicktime', 'fifteen_letters.quicktime'],
  ['a_long_name_without_a_dot', 'a_long_name_witho...'],
])('%s is shown as %s', (name, shown) => expect(formatFileName(name)).toBe(shown))
