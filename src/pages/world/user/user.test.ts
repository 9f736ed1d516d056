import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { identityLabel, isMinor } from './account-status'
import { maskAccount, maskUserId } from './masks'
import { storyEditedTime } from './stories/story'

beforeAll(() => loadTexts('zh-CN'))

test.each([
  [' ', ''],
  ['ab', 'a*'],
  ['abc', 'a***c'],
  ['a@doll.test', 'a*@doll.test'],
  ['alice@doll.test', 'a****@doll.test'],
  ['138-0013 8000', '138****8000'],
  ['+8613800138000', '+86****8000'],
  ['123456', '1***6'],
])('the account %j is shown as %j', (account, shown) => {
  expect(maskAccount(account)).toBe(shown)
})

test('a user id is masked from eight characters on', () => {
  expect(['1234567', '123456789'].map(maskUserId)).toEqual(['1234567', '1234***789'])
})

test.each([
  [{}, '未认证', false],
  [{ status: 0 }, '审核中', false],
  [{ status: 2, under14: true }, '未通过', true],
  [{ verified: true, ageTier: 'ADULT' }, '已认证', false],
  [{ verified: true, ageTier: 'TEEN' }, '已认证', true],
])('the identity %j reads %s', (identity, label, minor) => {
  expect([identityLabel(identity), isMinor(identity)]).toEqual([label, minor])
})

const now = new Date(2026, 2, 20, 12).getTime()

test.each([
  [now + 5000, '刚刚'],
  [now - 59_000, '刚刚'],
  [String(now / 1000 - 60), '1 分钟前'],
  ['2026-03-20 09:30:00', '2 小时前'],
  [now - 167 * 3_600_000, '6 天前'],
  [now - 168 * 3_600_000, '2026-03-13'],
  ['20260301 morning', '2026-03-01'],
  ['soon', ''],
  [null, ''],
])('a story edited at %j reads %j', (updatedAt, text) => {
  expect(storyEditedTime({ updatedAt }, now)).toBe(text)
})
