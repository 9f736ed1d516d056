import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { loadTexts } from '@/texts'
import { recentNotifications, rowTexts } from './inbox'

beforeAll(() => loadTexts('zh-CN'))
afterEach(() => vi.useRealTimers())

test('the inbox keeps 30 days of murmur notifications, and undated ones last', () => {
  vi.setSystemTime(new Date(2024, 4, 10))
  const kept = recentNotifications([
    { id: 1, sourceType: 'murmur_like' },
    { id: 2, sourceType: 'murmur_like', createDate: '2024-04-09 00:00:00' },
    { id: 3, sourceType: 'MURMUR_new', createDate: '2024-05-01 00:00:00' },
    { id: 4, sourceType: 'chat_reply', createDate: '2024-05-09 00:00:00' },
    { id: 5, sourceType: 'murmur_reply', createDate: '2024-05-09T00:00:00' },
  ])
  expect(kept.map(({ id }) => id)).toEqual([5, 3, 1])
})

test.each([
  [{ title: '「小雪」赞了你的絮语' }, { actor: '小雪', body: '赞了你的絮语', ownerTag: '我的娃' }],
  [
    { agentName: '绯', title: '绯回复了你', content: '好', ownerNickname: '阿迟' },
    { body: '回复了你：好', ownerTag: '阿迟的娃' },
  ],
  [{ content: '好' }, { actor: '絮语', body: '好' }],
])('the inbox row of %j', (message, texts) => {
  expect(rowTexts({ id: 1, ...message })).toMatchObject(texts)
})
