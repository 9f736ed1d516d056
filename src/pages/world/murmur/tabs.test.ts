import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { loadTexts } from '@/texts'
import { buildChatList } from './chats'
import { storyPreviewText } from './plays'

const now = new Date(2024, 4, 10, 0, 30).getTime()
const hoursAgo = (hours: number) => now - hours * 3_600_000

beforeAll(() => loadTexts('zh-CN'))
beforeEach(() => void vi.setSystemTime(now))
afterEach(() => void vi.useRealTimers())

test('dolls with a chat come first, then the others by their last connection', () => {
  const rows = buildChatList([
    { id: 1, unread: 'many' },
    { agentId: 2, lastChatAt: 'soon', lastConnectedAt: now },
    { agentId: 3, lastChatTime: hoursAgo(5), lastMessage: ' 晚安 ', unreadCount: '3' },
    { agentName: 'no id' },
    { agentId: 4, lastChatAt: hoursAgo(1), lastChatDataType: 3, lastChatType: 1 },
  ])
  expect(rows.map(row => [row.agentId, row.timeText, row.lastText, row.unread])).toEqual([
    ['4', '1 小时前', '你：[图片]', 0],
    ['3', '5 小时前', '晚安', 3],
    ['2', '', '', 0],
    ['1', '', '', 0],
  ])
})

test.each([
  [{ lastMessage: ' 雪\n\n停了 ', status: 'finished' }, '雪 停了'],
  [{ engine: 'otome' }, ''],
  [{ status: 'finished' }, '已读完'],
  [{ chapterNo: 0 }, '第 1 章 / 共 1 章 · 0%'],
])('the play %j is previewed as "%s"', (play, text) => {
  expect(storyPreviewText({ playId: 1, ...play })).toBe(text)
})
