import { afterEach, expect, test, vi } from 'vitest'
import type { UserMessage } from '@/api/modules/message'
import { avatarGradient } from '@/features/messages/message'
import { pageUrl } from '@/shell/url'
import { dividerIndexOf, formatTime, messageTarget } from './rules'

afterEach(() => vi.useRealTimers())

test.each<[Omit<UserMessage, 'id'>, string | undefined]>([
  [{ type: 2, sourceType: 'vault_watch' }, '/pages/world/vault/watch/index'],
  [{ type: 2, sourceType: 'user_follow', sourceId: 5 }, '/pages/message/notice/index'],
  [{ sourceType: 'murmur_like', agentId: 6 }, '/pages/message/notice/index'],
  [{ sourceType: 'user_follow', sourceId: 0 }, '/pages/world/user/index?userId=0'],
  [{ sourceType: 'agent_score', sourceId: 5, agentId: 6 }, '/pages/world/detail/index?id=5'],
  [{ sourceType: 'chat_reply', sourceId: 5, agentId: 6 }, '/pages/world/detail/index?id=6'],
  [{ sourceType: 'chat_like', sourceId: 5 }, undefined],
  [{ sourceType: 'murmur_reply', agentId: 6 }, '/pages/world/murmur/agent/index?agentId=6'],
  [{ sourceType: 'murmur_reply' }, '/pages/world/murmur/index'],
])('%j opens %s', (message, url) => {
  const target = messageTarget({ id: 1, ...message })
  expect(target && pageUrl(...target)).toBe(url)
})

test.each([
  ['05-10 00:10', '05-10 00:20', '刚刚'],
  ['05-10 00:10', '05-09 23:50', '20分钟前'],
  ['05-10 00:10', '05-09 23:00', '昨天 23:00'],
  ['05-10 00:10', '05-08 23:50', '1天前'],
  ['05-10 12:30', '05-10 09:31', '2小时前'],
  ['05-10 12:30', '05-10 08:00', '08:00'],
  ['05-10 12:30', '05-04 11:30', '6天前'],
  ['05-10 12:30', '05-02 12:30', '05-02'],
  ['05-10 12:30', 'soon', ''],
])('at %s a message of %s is dated "%s"', (now, sent, text) => {
  vi.setSystemTime(new Date(`2024-${now}`))
  expect(formatTime(`2024-${sent}:00`)).toBe(text)
})

test('the divider needs an unread message before it', () => {
  const indexFor = (...statuses: number[]) =>
    dividerIndexOf(statuses.map((readStatus, id) => ({ id, readStatus })))
  expect([indexFor(0, 0, 1), indexFor(1, 0, 1), indexFor(0, 0)]).toEqual([2, -1, -1])
})

test('the avatar gradient comes from an unsigned hash', () => {
  expect(avatarGradient('user_follow')).toBe('linear-gradient(150deg, #cfc09a, #ad9a66)')
})
