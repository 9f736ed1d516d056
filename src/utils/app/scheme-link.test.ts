import { expect, test, vi } from 'vitest'
import { isSchemeLink, parseSchemeLink } from './scheme-link'

vi.mock('@/config', () => ({ universalLinkPrefixes: ['https://go.quenvale.test/open'] }))

test.each([
  // the app's own scheme
  ['vesmoro://world/detail?id=5', '/pages/world/detail/index?id=5'],
  [' VESMORO://world/detail/?id=5&foo=1&share= ', '/pages/world/detail/index?id=5'],
  ['vesmoro://world/adopt?id=7', '/pages/world/detail/index?adopt=1&id=7'],
  ['vesmoro://user/invite', '/pages/world/user/index?invite=1'],
  ['vesmoro://world/detail?id=..%2F..%2Fuser', '/pages/world/detail/index?id=..%2F..%2Fuser'],
  ['vesmoro:///pages/wa/recharge/index?x=1', '/pages/wa/recharge/index?x=1'],
  ['vesmoro://world/detail', 'none'],
  ['vesmoro://World/Detail?id=5', 'none'],
  ['vesmoro://toString', 'none'],
  // universal links
  [
    'https://go.quenvale.test/open?t=story/detail&id=9&share=abc',
    '/pages/world/story/detail/index?id=9&share=abc',
  ],
  ['https://GO.quenvale.test/open.html?t=/msg/', '/pages/message/index/index'],
  ['https://go.quenvale.test/open?target=vesmoro%3A%2F%2Fmsg', '/pages/message/index/index'],
  ['https://go.quenvale.test/open?t=unknown', 'none'],
  ['https://go.quenvale.test/open', 'none'],
  ['https://go.quenvale.test/opener?t=msg', 'web'],
  // all others
  ['/pages/help/index', '/pages/help/index'],
  ['http://quenvale.test', 'web'],
  ['https://', 'none'],
  ['javascript:alert(1)', 'none'],
  [undefined, 'none'],
])('%s leads to %s', (link, expected) => {
  const { kind, url } = parseSchemeLink(link)
  expect(kind === 'page' ? url : kind).toBe(expected)
})

test('a query value is decoded once, and stays as it is when it does not decode', () => {
  expect(parseSchemeLink('vesmoro://world/detail?id=5%ZZ&guest=a%2520b')).toMatchObject({
    route: 'pages/world/detail/index',
    query: { id: '5%ZZ', guest: 'a%20b' },
  })
})

test.each([
  ['vesmoro://', true],
  ['https://go.quenvale.test/open', true],
  ['https://go.quenvale.test/opener', false],
  ['/pages/help/index', false],
  ['', false],
])('%s is for the app: %s', (link, expected) => {
  expect(isSchemeLink(link)).toBe(expected)
})
