// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { userStore } from '@/store/user'
import { loadTexts } from '@/texts'
import { FakeSocket } from '@/features/conversation/fake-socket'
import { createChat, type Chat } from '../chat'

beforeAll(() => loadTexts('en-US'))

let chat: Chat
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, data: [] }))
  userStore.setToken('secret')
  FakeSocket.all = []
})
afterEach(() => {
  chat.release()
  vi.unstubAllGlobals()
})

function openChat(options = {}) {
  chat = createChat({ agentId: '1', ...options }, vi.fn())
  FakeSocket.last.greet()
}
test.each([
  ['TRIAL_LIMIT', 'waits', 'Offline'],
  ['TILE_REQUIRED:x', "Today's chat quota is used up", 'Quota used up'],
  ['QUOTA_LIMIT', "Today's chat quota is used up", 'Quota used up'],
  ['TILE_EMPTY', 'Out of tiles. Please top up', 'Out of tiles. Please top up'],
  ['TILE_EMPTY : 余额不足', '余额不足', 'Out of tiles. Please top up'],
  ['maintenance', 'maintenance', 'Reconnecting 1/5'],
  ['', 'Close code 1006', 'Reconnecting 1/5'],
])('the socket closes with "%s"', (reason, failure, status) => {
  openChat()
  chat.composer.draft = 'hi'
  chat.textTurn.sendDraft()
  FakeSocket.last.break({ code: 1006, reason })
  const { pending, text } = chat.list.messages.at(-1)!
  expect(pending ? 'waits' : text.replace('Reply failed: ', '')).toBe(failure)
  expect(chat.session.statusText).toBe(status)
})

test('a pending reply fails when the socket is found dead', async () => {
  openChat()
  chat.composer.draft = 'hi'
  chat.textTurn.sendDraft()
  FakeSocket.last.say({ type: 'tts', state: 'start' })
  expect(chat.replyTurn.isAnswering).toBe(true)
  await vi.advanceTimersByTimeAsync(60_000) // the heartbeat gets no response
  FakeSocket.last.greet()
  expect([chat.replyTurn.isAnswering, chat.list.messages.at(-1)!.text]).toEqual([false, 'Reply failed'])
})

test('the first message is sent once, after connecting', async () => {
  openChat({ msg: ` ${'a'.repeat(300)}`, trial: '1' })
  await vi.advanceTimersByTimeAsync(0)
  FakeSocket.last.break()
  await vi.advanceTimersByTimeAsync(1200)
  FakeSocket.last.greet()
  await vi.advanceTimersByTimeAsync(0)
  const texts = FakeSocket.all.flatMap(({ sent }) => sent).flatMap(({ text }) => text ?? [])
  expect(texts).toEqual(['a'.repeat(279)])
})
