import { expect, test } from 'vitest'
import { isDefaultAvatar, ossImageUrl } from './images'

test.each([
  ['agent/logo/a b.png', '/chat/oss/image?objectPath=agent%2Flogo%2Fa%20b.png'],
  ['half an emoji \ud83d.png', '/chat/oss/image?objectPath=half%20an%20emoji%20%EF%BF%BD.png'],
  ['https://x.test/a.png', 'https://x.test/a.png'],
  ['blob:http://x.test/1', 'blob:http://x.test/1'],
  ['/static/a.svg', '/static/a.svg'],
  ['javascript:alert(1)', '/chat/oss/image?objectPath=javascript%3Aalert(1)'],
  ['', ''],
  [undefined, ''],
])('the picture %s has the URL %s', (path, url) => {
  expect(ossImageUrl(path)).toBe(url)
})

test.each([
  ['/static/defUserImg.png', true],
  ['https://x.test/DEFAULT-AVATAR.PNG?v=1', true],
  ['https://x.test/oss/image?objectPath=a%2Fdefault-avatar-night.svg&x=1', true],
  ['mydefUserImg.png', false],
  ['default-avatar.jpg', false],
  ['data:image/png;base64,/defUserImg.png', false],
  ['', false],
])('%s is a default avatar: %s', (path, expected) => {
  expect(isDefaultAvatar(path)).toBe(expected)
})
