/*
 * Checks how language tags and the service's public configuration are brought to the values that
 * the app works with.
 */
import { expect, test } from 'vitest'
import { clientAppVersion } from '@/config'
import { normalizeLocale } from './locale'
import { userStore } from './user'

// A tag is compared by whole parts: "zh-TWN" gives "twn", which is not "tw", so it means zh-CN.
test.each([
  ['zh-Hant-HK', 'zh-TW'],
  ['zh_TW', 'zh-TW'],
  ['zh-MO', 'zh-TW'],
  ['zh', 'zh-CN'],
  ['zh-Hans-CN', 'zh-CN'],
  ['zh-TWN', 'zh-CN'],
  ['en-GB', 'en-US'],
  [' ja-JP ', 'ja-JP'],
  ['fr-FR', 'zh-CN'],
  ['', 'zh-CN'],
  [7, 'zh-CN'],
])('the language tag %j means %s', (tag, locale) => {
  expect(normalizeLocale(tag)).toBe(locale)
})

// The rows share one store and depend on their order, since each record is merged into the last
// state: the final row still finds the area list of the row before it.
test.each([
  [{ app: { invite_enabled: 'Yes ' } }, { enableInvite: true }],
  [{ inviteEnabled: 'off' }, { enableInvite: false }],
  [{ enableInvite: null, inviteEnabled: 1 }, { enableInvite: true }],
  [{ name: 'VESMORO-SERVER' }, { name: 'Quenvale' }],
  [{ name: '' }, { name: 'Quenvale' }],
  [
    { name: 'Dolls', version: '9.9' },
    { name: 'Dolls', version: clientAppVersion },
  ],
  [{ mobileAreaList: [{ name: '中国大陆', key: '+86' }] }, { beianIcpNum: 'null' }],
  [{ beianIcpNum: null }, { beianIcpNum: null, mobileAreaList: [{ name: '中国大陆', key: '+86' }] }],
])('the public config %j gives %j', (record, config) => {
  userStore.setPubConfig(record)
  expect(userStore.state.pubConfig).toMatchObject(config)
})
