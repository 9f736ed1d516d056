import { expect, test } from 'vitest'
import type { LoginRecord } from '@/api/modules/user'
import { getLoginToken, getLoginUserInfo } from './sign-in'

const user = { id: 7 }

test.each<[LoginRecord, string, object | undefined]>([
  [{ token: { token: 'a' }, accessToken: 'b', userInfo: user }, 'a', user],
  [{ token: {}, tokenInfo: { token: 'a' }, user }, 'a', user],
  [{ token: 'a', profile: user }, 'a', user],
  [{ accessToken: 'a', userId: 7 }, 'a', { accessToken: 'a', userId: 7 }],
  [{}, '', undefined],
])('%j signs in with the token %j and the user %j', (record, token, info) => {
  expect(getLoginToken(record)).toBe(token)
  expect(getLoginUserInfo(record)).toEqual(info)
})
