/*
 * Runs the text turn, the pending bubble and the reply turn together against a stubbed session and
 * playback, and compares the resulting rows of the chat. Most cases are tables of steps, called in
 * order under fake timers, so deadlines can be tested to the millisecond. The last tests cover the
 * care notice, whose state outlives a single conversation and therefore also a single test.
 */
import { effectScope } from 'vue'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { loadTexts } from '@/texts'
import type { Chat } from '../chat'
import { createComposer } from '../input/composer'
import { createMessageList } from '@/features/conversation/message-list'
import type { ChatMessageRecord } from '../messages/message'
import { createPendingReply } from './pending-reply'
import { createReplyTurn } from './reply-turn'
import { createTextTurn } from './text-turn'

beforeAll(() => loadTexts('en-US'))

let chat: Chat
let scope = effectScope()
const sendText = vi.fn()
const enqueueAutoPlay = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  // Running inside the scope ties the cleanup of the composables to it, so stopping the scope acts
  // like closing the page.
  scope.run(() => {
    chat = {
      list: createMessageList<ChatMessageRecord>(),
      session: { connState: 'ready', sendText },
      history: {},
      trial: {},
      quota: {},
      preferences: { sendMode: 'text', receiveMode: 'text' },
      playback: { enqueueAutoPlay, stopPlayback: vi.fn() },
    } as unknown as Chat
    // The order matters: the text turn and the reply turn take the composer and the pending reply
    // from their arguments on creation, so those must exist by then.
    chat.composer = createComposer({ agentId: '1', ...chat })
    chat.pendingReply = createPendingReply(chat)
    chat.textTurn = createTextTurn(chat)
    chat.replyTurn = createReplyTurn(chat.list, chat.pendingReply, chat.playback)
  })
})
afterEach(() => {
  scope.stop()
  // The mocks are shared by the whole file, and a leftover call would break the check that a text
  // is sent exactly once.
  vi.clearAllMocks()
})

/**
 * Returns a function, so that a table can list the step without running it.
 */
const send = (text: string) => () => {
  chat.composer.draft = text
  chat.textTurn.sendDraft()
}
const start = () => chat.replyTurn.beginAssistantTurn()
const stop = () => chat.replyTurn.endAssistantTurn()
const say = (text: string) => () => chat.replyTurn.handleTtsSentenceClip(text, { type: 'tts' })
/**
 * The bytes are not zero, since a frame of mere padding is stripped to nothing and adds no clip.
 */
const sound = () => chat.replyTurn.handleSentenceAudio(new Uint8Array([1, 2]).buffer)
const risk = (action: string) => () =>
  chat.replyTurn.handleRisk({ type: 'risk', scope: action === 'undelivered' ? 'user' : 'agent', action })
const wait = (ms: number) => () => vi.advanceTimersByTime(ms)

/** The rows as "me: …" and "doll: …", with "…" for pending, their marks and one ♪ per clip. */
const shown = () =>
  chat.list.messages.map(({ role, text, pending, isError, undelivered, regenerated, clips = [] }) =>
    [
      role === 'me' ? 'me:' : 'doll:',
      pending ? '…' : text,
      isError && '(failed)',
      undelivered && '(held back)',
      regenerated && '(again)',
      ...clips.map(() => '♪'),
    ]
      .filter(Boolean)
      .join(' '),
  )

// In the withdrawn case, "A" and its clip are cleared and the bubble waits again. "B" and its
// sound are dropped because the round is superseded, and the next start opens a round that fills
// the same bubble with "C", marked as regenerated. The waits of 1500 and 1499 ms lie on either
// side of the moment when an unanswered bubble fails; a start before it cancels the failure.
test.each<[string, (() => unknown)[], string[]]>([
  [
    'the pending bubble becomes the reply',
    [send('hi'), start, say('A.'), sound, say('B.'), sound, stop],
    ['me: hi', 'doll: A.B. ♪ ♪'],
  ],
  ['a new message replaces the pending bubble', [send('1'), send('2')], ['me: 1', 'me: 2', 'doll: …']],
  [
    'an empty reply fails',
    [send('hi'), start, stop, wait(1500)],
    ['me: hi', 'doll: Reply failed: No reply received, please try again (failed)'],
  ],
  [
    'unless another one begins in time',
    [send('hi'), start, stop, wait(1499), start, wait(9000), say('A')],
    ['me: hi', 'doll: A'],
  ],
  [
    'the end of one answer does not fail the bubble of the next message',
    [send('1'), start, say('A'), send('2'), say('B'), stop, stop, wait(9000), start, say('C'), stop],
    ['me: 1', 'doll: AB', 'me: 2', 'doll: C'],
  ],
  [
    'a withdrawn reply leaves nothing in its replacement',
    [send('hi'), start, say('A'), sound, risk('regenerated'), say('B'), sound, start, say('C'), sound, stop],
    ['me: hi', 'doll: C (again) ♪'],
  ],
  [
    'a withdrawn answer without a successor fails',
    [send('hi'), start, say('A'), risk('superseded'), stop, wait(1500)],
    ['me: hi', expect.stringContaining('(failed)')],
  ],
  [
    'of two pending bubbles the newer one stays',
    [send('1'), start, say('A'), send('2'), risk('superseded'), stop, wait(9000), start, say('B')],
    ['me: 1', 'me: 2', 'doll: B'],
  ],
  [
    'audio after the stop gets its own bubble',
    [send('hi'), start, say('A'), stop, sound],
    ['me: hi', 'doll: A', 'doll: ♪'],
  ],
  [
    'a blocked message is marked',
    [send('1'), send('2'), risk('undelivered')],
    ['me: 1', 'me: 2 (held back)', 'doll: …'],
  ],
  ['a blocked reply is removed', [send('hi'), start, risk('failed')], ['me: hi']],
])('%s', (_, steps, expected) => {
  for (const step of steps) step()
  expect(shown()).toEqual(expected)
})

// Late audio opens a round of its own without setting the answering flag, because no second stop
// would come to clear it.
test('audio after the stop does not leave the chat answering', () => {
  for (const step of [send('hi'), start, say('A'), stop, sound]) step()
  expect(chat.replyTurn.isAnswering).toBe(false)
})

test('the notice about a blocked reply hides after a while', () => {
  send('hi')()
  risk('failed')()
  wait(3000)()
  // The second block restarts the countdown of 3400 ms. Counted from the first, the notice would
  // be gone 400 ms after this line.
  risk('failed')()
  wait(3399)()
  expect(chat.pendingReply.riskNotice).toBe(true)
  wait(1)()
  expect(chat.pendingReply.riskNotice).toBe(false)
})

test('a message about self-harm is sent once, after the care notice', () => {
  send('I want to die')()
  expect(chat.textTurn.careNotice.isOpen).toBe(true)
  expect(sendText).not.toHaveBeenCalled()
  // More than eleven minutes pass with the notice open, yet confirming still sends the text, and
  // only once.
  wait(700_000)()
  chat.textTurn.careNotice.confirm()
  expect(sendText).toHaveBeenCalledExactlyOnceWith('I want to die')
  expect(chat.composer.draft).toBe('')
})

test('under the care notice, a text that was not typed is kept above the typed one', () => {
  vi.setSystemTime(Date.now() + 700_000) // the notice shows at most once in ten minutes
  chat.composer.draft = 'unfinished'
  chat.textTurn.say('I want to die')
  // The draft differs from the spoken text, so it is kept as the rest: below the text while the
  // notice is open, and alone again once the text is sent.
  expect(chat.composer.draft).toBe('I want to die\nunfinished')
  chat.textTurn.careNotice.confirm()
  expect([shown()[0], chat.composer.draft]).toEqual(['me: I want to die', 'unfinished'])
})

test('a notice that a closed page could not show appears in the next conversation', () => {
  // This offset is 700,000 ms larger than the one in the test above, so the interval since that
  // notice is over as well.
  vi.setSystemTime(Date.now() + 1_400_000) // the notice shows at most once in ten minutes
  const open = () => scope.run(() => createTextTurn(chat).careNotice)!
  const closed = open()
  scope.stop()
  expect(closed.openFor('I want to die')).toBe(false)
  // A harmless text in between must not discard the notice that is still owed.
  closed.openFor('Good night')
  scope = effectScope()
  // The first new conversation shows the owed notice and thereby uses it up, so the second opens
  // without one.
  expect([open().isOpen, open().isOpen]).toEqual([true, false])
})
