import { beforeAll, expect, test } from 'vitest'
import { loadTexts } from '@/texts'
import { dollColors } from './messages/palette'
import { subtitleOf, titleOf } from './room'

beforeAll(() => loadTexts('zh-CN'))

const membersOf = (names: string) => [...names].map(name => ({ agentId: name, agentName: name, avatar: '' }))

test.each([
  ['', 'ABCD', '群聊 · A、B、C…', 'A、B、C 等 · 5 人在聊'],
  ['Tea', 'ABC', 'Tea', 'A、B、C · 4 人在聊'],
  ['', '', '群聊', ''],
])('the head of the room "%s" with the dolls "%s"', (roomName, names, title, subtitle) => {
  const room = { sessionId: 's', roomId: 'r', roomName, members: membersOf(names) }
  expect([titleOf(room), subtitleOf(room)]).toEqual([title, subtitle])
})

test.each([
  ['B', 'day', '#eaf7ef'],
  ['B', 'night', '#1f3933'],
  ['77', 'day', '#eaf7ef'],
  ['78', 'day', '#eaf3ff'],
] as const)('the doll %s has its colour by position, else by id (%s)', (agentId, theme, color) => {
  expect(dollColors(agentId, membersOf('AB'), theme)['--bubble-ai-bg']).toBe(color)
})
