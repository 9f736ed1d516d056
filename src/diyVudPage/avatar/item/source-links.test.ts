/*
 * Checks that a link is cut out of pasted share text and that a marketplace is recognised by its
 * host word anywhere in a link, whatever the case.
 */
import { expect, test } from 'vitest'
import { detectPlatform, extractUrl } from './source-links'

test.each([
  ['快看这顶假发 HTTPS://example.com/a?b=1，复制打开', 'HTTPS://example.com/a?b=1'],
  ['【https://example.com/a】 https://example.com/b', 'https://example.com/a'],
  ['http://example.com/a　好看', 'http://example.com/a'],
  [' abc ', 'abc'],
])('the link in %j is %j', (text, link) => {
  expect(extractUrl(text)).toBe(link)
})

// The second case has the word only in its query string, and that is enough.
test.each([
  ['https://2.taobao.com/item', 'XIANYU'],
  ['https://example.com/?from=TAOBAO.com', 'TAOBAO'],
  ['https://example.com', undefined],
])('%s belongs to %s', (link, code) => {
  expect(detectPlatform(link)?.code).toBe(code)
})
