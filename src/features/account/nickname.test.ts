import { expect, test } from 'vitest'
import { resolveDisplayNickname } from './nickname'

test.each([
  [{ nickname: ' 栗子 ', username: 'lizi' }, '栗子'],
  [{ nickname: '12345' }, '12345'],
  [{ nickname: '123456' }, '?'],
  [{ nickname: '+86 138-0013 8000' }, '?'],
  [{ nickname: 'lizi', username: 'lizi' }, '?'],
  [{ nickname: 'lizi', username: ' ', mobile: '13800138000', account: 'lizi' }, '?'],
  [{ nickname: 'li@zi.cn' }, '?'],
  [{ nickname: ' ' }, '?'],
  [undefined, '?'],
])('%o shows as %s', (user, name) => {
  expect(resolveDisplayNickname(user, '?')).toBe(name)
})
