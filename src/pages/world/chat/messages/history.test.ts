import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { api } from '@/api'
import { emitAppEvent } from '@/shell/events'
import type { Chat } from '../chat'
import { createHistory } from './history'
import { createMessageList } from '@/features/conversation/message-list'
import type { ChatMessageRecord } from './message'

let scope = effectScope()
let list: Chat['list']
let history: Chat['history']
const getSession = vi.spyOn(api.agent, 'getAgentChatHistory')

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  getSession.mockImplementation(async (_, id) => [{ chatType: 1, content: `said in ${id}` }])
  scope = effectScope()
  scope.run(() => {
    list = createMessageList<ChatMessageRecord>()
    const [trial, preferences] = [{ trial: false }, { receiveMode: 'text' }]
    const replyVersions = { loadRegenHistory: vi.fn() }
    const others = {
      trial,
      preferences,
      replyVersions,
      session: { sessionIds: new Set(['s0']) },
    } as unknown as Chat
    history = createHistory({ ...others, agentId: '1', list })
  })
})
afterEach(() => scope.stop())

const listSessions = (count: number) =>
  vi
    .spyOn(api.agent, 'getAgentSessions')
    .mockResolvedValue(Array.from({ length: count }, (_, index) => ({ sessionId: `s${index}` })))
const shown = () => list.messages.flatMap(({ type, text }) => (type === 'sep' ? [] : text))

test('older sessions are prepended; a failed one is requested again', async () => {
  listSessions(2)
  await history.requestNextHistorySession()
  getSession.mockRejectedValueOnce(new Error('no network'))
  await history.requestNextHistorySession()
  expect(history.historyFailed).toBe(true)
  await history.requestNextHistorySession()
  await history.requestNextHistorySession()
  expect(shown()).toEqual(['said in s1', 'said in s0'])
  expect([history.historyFailed, history.historyHintVisible]).toEqual([false, false])
})

test('a retried load does not repeat the messages of this visit', async () => {
  listSessions(1).mockRejectedValueOnce(new Error('no network'))
  await history.requestNextHistorySession()
  list.pushMessage({ role: 'me', type: 'text', text: 'hi' })
  // The response to the last message is still expected on this page.
  const data = ['hi', 'earlier', 'hi', 'A'].map((content, id) => ({ id, chatType: id < 3 ? 1 : 2, content }))
  getSession.mockResolvedValueOnce(data)
  await history.requestNextHistorySession()
  expect(shown()).toEqual(['hi', 'earlier', 'hi'])
})

test('without the earlier history, an old recording is not taken for a new one', async () => {
  listSessions(1).mockRejectedValueOnce(new Error('no network'))
  const recording = list.pushMessage({ role: 'me', type: 'voice', text: '' })
  await expect(history.findStored(recording)).rejects.toThrow('unknown')
  getSession.mockResolvedValue([
    { id: 1, chatType: 1, content: 'hi', audioId: 'a' },
    { id: 2, content: 'A' },
  ])
  await expect(history.findStored(recording)).rejects.toThrow()
})

test('a session whose messages were deleted leaves the earlier ones', async () => {
  listSessions(2)
  getSession.mockImplementation(async (_, id) => [{ id, chatType: 1, content: `said in ${id}` }])
  await history.requestNextHistorySession()
  await history.requestNextHistorySession()
  getSession.mockResolvedValue([])
  await history.catchUp(() => false)
  expect(list.messages.map(({ type, text }) => type === 'text' && text)).toEqual([false, 'said in s1'])
})

test('the link to the history page shows after a hundred sessions', async () => {
  listSessions(100)
  for (let count = 0; count < 100; count++) await history.requestNextHistorySession()
  expect(history.historyHintVisible).toBe(true)
})

test('a response after the history was cleared is ignored', async () => {
  listSessions(2)
  await history.requestNextHistorySession()
  const late = history.requestNextHistorySession()
  emitAppEvent('CHAT_HISTORY_CLEARED', { agentId: '2' })
  expect(shown()).toHaveLength(1)
  emitAppEvent('CHAT_HISTORY_CLEARED', { agentId: '1' })
  await late
  await history.requestNextHistorySession()
  expect([shown(), history.historyLoading]).toEqual([[], false])
})
