import { expect, test } from 'vitest'
import { normalizeGoodsLink } from './links'

test.each([
  [' HTTP://example.com/a ', 'HTTP://example.com/a'],
  ['//example.com/a', 'https://example.com/a'],
  ['example.com:8080/a', 'https://example.com:8080/a'],
  [' JavaScript:alert(1)', ''],
  ['vbscript:x', ''],
  ['data:text/html,x', ''],
  ['file:///etc/passwd', ''],
])('the channel link %j opens %j', (link, url) => {
  expect(normalizeGoodsLink(link)).toBe(url)
})
