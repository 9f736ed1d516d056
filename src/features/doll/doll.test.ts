import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { dollTypeKey, dollTypeLabel, firstNonNegativeInt, isOriginalDoll, lastChatPreview } from './doll'
import { buildDollPickerItems } from './picker'

beforeAll(() => loadTexts('zh-CN'))

test.each([
  [{ publishStatus: 7, oriId: 3 }, 'foster', '寄养·已收回', false],
  [{ publishStatus: '6' }, 'foster', '寄养', false],
  [{ publishStatus: '5' }, 'lost', '遗落本影', false],
  [{ publishStatus: 1, oriId: 3 }, 'carrier', '领养', false],
  [{ publishStatus: 1 }, 'shared', '公养', true],
  [{ publishStatus: 3 }, 'secret', '私养', true],
  [{}, 'secret', '私养', true],
])('%o is a doll of type %s', (agent, key, label, own) => {
  expect([dollTypeKey(agent), dollTypeLabel(agent), isOriginalDoll(agent)]).toEqual([key, label, own])
})

test.each([
  [[null, '', 'abc', '7.9'], 7],
  [[-3], 0],
  [[], 0],
])('the first count of %o is %i', (values, count) => {
  expect(firstNonNegativeInt(...values)).toBe(count)
})

test('a picture that the user sent is previewed as such', () => {
  const picture = { lastChatContent: ' ', lastChatDataType: '3', lastChatType: 1 }
  expect(lastChatPreview(picture)).toBe('你：[图片]')
  expect(lastChatPreview({ lastChatType: 1 })).toBe('')
})

test('the picker lists pinned dolls in pin order, then the latest chats, then the service order', () => {
  const agents = [
    { agentId: 1, agentName: 'a' },
    { agentId: 2, agentName: 'b' },
    { agentId: 3, lastChatAt: 10 },
    { agentId: 4, lastChatAt: '20', adoptCnt: '', adoptedCnt: 3 },
    { agentId: 5, lastChatAt: 99, oriId: 4, adoptCnt: 8 },
    { id: 6, agentName: '  ', proactiveMessage: ' 在吗 ' },
  ]
  const items = buildDollPickerItems(agents, {
    pinnedIds: ['6', '3'],
    fosterCounts: { 4: 2, 5: 2 },
    currentAgentId: '4',
  })
  expect(items.map(item => item.agentId)).toEqual(['6', '3', '5', '4', '1', '2'])
  expect(items[0]).toMatchObject({ name: '  ', initial: '?', hasUnread: true, msg: '在吗', pinned: true })
  expect(items[1]).toMatchObject({ name: '用户', initial: '用', msg: '还没聊过，去说第一句吧' })
  expect(items[2]).toMatchObject({ adoptedCnt: 0, fosteredCnt: 0, isCurrent: false })
  expect(items[3]).toMatchObject({ adoptedCnt: 3, fosteredCnt: 2, isCurrent: true })
})
