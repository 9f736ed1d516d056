// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { currentToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { loadTexts } from '@/texts'
import { FakeSocket } from '@/features/conversation/fake-socket'
import { createChat, type Chat } from '../chat'

/**
 * A plain variable that the mocked getter reads when it is called. Changing it triggers no Vue
 * update, so a test sets it before the session first asks whether it is in front.
 */
let isCovered = false
vi.mock('@/shell/pages', async original => ({
  ...(await original<object>()),
  useOnScreen: () => () => !isCovered,
}))

beforeAll(() => loadTexts('en-US'))

let chat: Chat
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 0, 1, 12) }) // after midnight, a used-up quota is asked for again
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, data: [] }))
  userStore.setToken('secret')
  FakeSocket.all = []
  isCovered = false
})
afterEach(() => {
  // Released while the fake WebSocket and fetch are still in place, so nothing done on closing
  // reaches the real ones.
  chat.release()
  vi.unstubAllGlobals()
})

function openChat(options = {}) {
  chat = createChat({ agentId: '1', ...options }, vi.fn())
  FakeSocket.last.greet()
}
// The reason is split at its first colon and both halves are trimmed. "TILE_EMPTY : 余额不足" gives
// the code TILE_EMPTY and a detail that replaces the text in the bubble but not the status, while
// the "x" of TILE_REQUIRED is dropped. A reason without a known code is a mere connection failure,
// so the bubble keeps waiting.
test.each([
  ['TRIAL_LIMIT', 'Reply failed', 'Offline'],
  ['TILE_REQUIRED:x', "Today's chat quota is used up", 'Quota used up'],
  ['QUOTA_LIMIT', "Today's chat quota is used up", 'Quota used up'],
  ['TILE_EMPTY', 'Out of tiles. Please top up', 'Out of tiles. Please top up'],
  ['TILE_EMPTY : 余额不足', '余额不足', 'Out of tiles. Please top up'],
  ['maintenance', 'waits', 'Reconnecting 1/5'],
  ['', 'waits', 'Reconnecting 1/5'],
])('the socket closes with "%s"', (reason, failure, status) => {
  openChat()
  chat.composer.draft = 'hi'
  chat.textTurn.sendDraft()
  FakeSocket.last.break({ code: 1006, reason })
  const { pending, text } = chat.list.messages.at(-1)!
  expect(pending ? 'waits' : text.replace('Reply failed: ', '')).toBe(failure)
  expect(chat.session.statusText).toBe(status)
})

test('a pending reply fails when no connection is possible, and only a chat in front says so', async () => {
  openChat()
  chat.composer.draft = 'hi'
  chat.textTurn.sendDraft()
  isCovered = true
  // Six breaks use up the first connection and its five reconnect attempts. The time in between
  // lets the next attempt open its socket before that one is broken too.
  for (let attempt = 0; attempt < 6; attempt++) {
    FakeSocket.last.break({ code: 1006, reason: 'maintenance' })
    await vi.advanceTimersByTimeAsync(15_000)
  }
  expect(chat.list.messages.at(-1)!.text).toBe('Reply failed: maintenance')
  expect(currentToast.value).toBeNull()
})

test('without tiles the chat reconnects only after the user has returned to it', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ code: 0, data: { balance: 50 } }))
  openChat()
  const refuse = async () => {
    FakeSocket.last.break({ code: 1008, reason: 'TILE_EMPTY' })
    await vi.advanceTimersByTimeAsync(60_000)
    return FakeSocket.all.length
  }
  // A refusal for lack of tiles stops reconnecting, so a minute later there is still one socket.
  // Showing the chat opens the second, and the next refusal must leave the count at two.
  expect(await refuse()).toBe(1)
  chat.session.show()
  await vi.advanceTimersByTimeAsync(0)
  FakeSocket.last.greet()
  expect(await refuse()).toBe(2)
})

// The leading space counts towards the length limit and is trimmed afterwards, which leaves 279
// letters. Texts are gathered from both sockets, so a repeat after the reconnect would show up.
test('the first message is sent once, after connecting', async () => {
  openChat({ msg: ` ${'a'.repeat(300)}`, trial: '1' })
  chat.composer.draft = 'typing'
  await vi.advanceTimersByTimeAsync(0)
  FakeSocket.last.break()
  await vi.advanceTimersByTimeAsync(1200)
  FakeSocket.last.greet()
  await vi.advanceTimersByTimeAsync(0)
  const texts = FakeSocket.all.flatMap(({ sent }) => sent).flatMap(({ text }) => text ?? [])
  expect([texts, chat.composer.draft]).toEqual([['a'.repeat(279)], 'typing'])
})
