/*
 * Checks how loosely filled popup settings are read and where their links lead.
 */
import { expect, test } from 'vitest'
import { isExternalTarget, isPopupConfigShowable, normalizePopupConfig, toPagePath } from './login-popup'

// `enabled: null` falls through to `visible`, while `enabled: false` wins over `show: true`. Being
// enabled is not enough to be shown: a title, text, picture or target is needed too.
test.each([
  [
    '{"show":"TRUE","headline":" 欢迎 ","url":"pages/help/index","type":"Page"}',
    { enabled: true, title: '欢迎', targetUrl: 'pages/help/index', targetType: 'page', imageUrl: '' },
    true,
  ],
  [{ enabled: false, show: true, title: 'a' }, { enabled: false }, false],
  [{ enable: 1, title: '  ', popupTitle: 7 }, { enabled: true, title: '7' }, true],
  [{ enabled: null, visible: true }, { enabled: true }, false],
  ['no json', { enabled: false, title: '' }, false],
  [null, { enabled: false }, false],
])('%j is read as %j', (raw, expected, showable) => {
  expect(normalizePopupConfig(raw)).toMatchObject(expected)
  expect(isPopupConfigShowable(raw)).toBe(showable)
})

// Either sign is enough: a web protocol in the link or the type `url`, both in any case.
test.each([
  ['HTTPS://example.com', '', true],
  ['pages/help/index', 'URL', true],
  ['pages/help/index', 'page', false],
])('the target %s of the type %j: outside %s', (link, type, outside) => {
  expect(isExternalTarget(link, type)).toBe(outside)
})

test('a page path gets its leading slash', () => {
  expect([' pages/a ', '/pages/a', ' '].map(toPagePath)).toEqual(['/pages/a', '/pages/a', ''])
})
