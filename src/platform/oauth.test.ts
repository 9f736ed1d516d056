/*
 * Runs the sign-in functions against a fake host on `window`. `phone` installs a host that gives
 * one case's answers, the code under test looks up its plugin on each call, and the stub is
 * removed after every test so that no host carries over.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { getOauthProviders, requestOauthCredentials, type OauthProvider } from './oauth'

afterEach(() => vi.unstubAllGlobals())

const phone = (answer: object, userInfo?: object) =>
  vi.stubGlobal('window', {
    quenvaleHost: {
      plugins: {
        oauth: {
          // Deliberately unlike the app's own list: "sinaweibo" is dropped as unknown, and "qq"
          // comes first because the result follows the app's order.
          getProviders: async () => ['apple', 'sinaweibo', 'qq'],
          login: async () => answer,
          // The rejection is created only when called; sign-in must survive it, with an empty
          // nickname.
          getUserInfo: async () => userInfo ?? Promise.reject(new Error('refused')),
        },
      },
    },
  })

test('offers what both the phone and the service know, and nothing in a browser', async () => {
  phone({})
  expect(await getOauthProviders()).toEqual(['qq', 'apple'])
  vi.unstubAllGlobals()
  expect(await getOauthProviders()).toEqual([])
})

/**
 * The spaces check the trimming: Chinese gives "月见", other locales "见 月".
 */
const apple = { identityToken: 'i', fullName: { familyName: ' 月 ', givenName: '见' } }

test.each<[OauthProvider, string, object, object | undefined, object | string]>([
  ['qq', 'zh-CN', { authResult: { access_token: 'a' } }, undefined, { provider: 'qq', accessToken: 'a' }],
  ['qq', 'zh-CN', { authResult: {} }, undefined, 'QQ 授权未返回 access_token'],
  [
    'weixin',
    'zh-CN',
    { code: 'c' },
    { nickName: '栗子' },
    { provider: 'wechat', code: 'c', nickname: '栗子' },
  ],
  ['weixin', 'zh-CN', { code: 'c' }, undefined, { provider: 'wechat', code: 'c', nickname: '' }],
  ['weixin', 'zh-CN', {}, undefined, '微信授权未返回 code'],
  ['apple', 'zh-CN', { appleInfo: apple }, undefined, { identityToken: 'i', email: '', nickname: '月见' }],
  ['apple', 'en-US', { appleInfo: apple }, undefined, { nickname: '见 月' }],
  [
    'apple',
    'en-US',
    { appleInfo: { ...apple, fullName: { givenName: 'Mo' } } },
    undefined,
    { nickname: 'Mo' },
  ],
  ['apple', 'zh-CN', {}, undefined, 'Apple 授权未返回 identityToken'],
])('%s (%s) answers %j', async (provider, locale, answer, userInfo, expected) => {
  phone(answer, userInfo)
  const asked = requestOauthCredentials(provider, { locale })
  // A string is the expected error text; an object may list just some of the returned fields.
  if (typeof expected === 'string') await expect(asked).rejects.toThrow(expected)
  else expect(await asked).toMatchObject(expected)
})
