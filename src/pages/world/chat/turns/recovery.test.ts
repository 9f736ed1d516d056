// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { FakeSocket } from '@/features/conversation/fake-socket'
import { openConfirm } from '@/shell/dialogs'
import { emitAppEvent } from '@/shell/events'
import { createChat, type Chat } from '../chat'
import type { ChatMessageRecord } from '../messages/message'
import { settledCard } from '../plus/plus-card-text'
import { useTestChat } from '../test-chat'

const stage = useTestChat()
const { replies, sent } = stage
let chat: Chat
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** Lines such as "me: hi" and "doll: A", as the service has stored them at each request; the last one repeats. */
function store(...histories: string[][]) {
  replies['1/sessions'] = [{ code: 0, data: [{ sessionId: 's1' }] }]
  replies['chat-history/s1'] = histories.map(lines => ({
    code: 0,
    data: lines.map((line, id) => ({
      id,
      chatType: line.startsWith('me') ? 1 : 2,
      content: line.split(': ')[1],
    })),
  }))
}
/** A "!" marks a message that can be sent again. */
const shown = () =>
  chat.list.messages.map(({ role, text, wireText, pending, isError, resend }) =>
    pending
      ? '…'
      : `${role === 'me' ? 'me' : 'doll'}: ${isError ? 'failed' : text || wireText}${resend ? '!' : ''}`,
  )
const say = (text: string) => FakeSocket.last.say({ type: 'tts', state: 'sentence_start', text })

beforeEach(() => {
  chat = stage.chat
  // The same words as in the exchange that fails.
  chat.list.pushMessage({ role: 'me', type: 'text', text: 'hi' })
  chat.list.pushMessage({ role: 'assistant', type: 'text', text: 'A' })
})
const before = ['me: hi', 'doll: A']
const answered = [...before, 'me: hi', 'doll: B.C.']

async function loseConnection() {
  FakeSocket.last.break()
  expect(shown().at(-1)).not.toContain('failed')
  await wait(1200)
  FakeSocket.last.greet()
  await wait(0)
}

test.each<[string, string[][], string[]]>([
  ['has the reply', [answered], ['me: hi', 'doll: B.C.']],
  [
    'gets the reply later',
    [[...before, 'me: hi'], [...before, 'me: hi'], answered],
    ['me: hi', 'doll: B.C.'],
  ],
  ['has only the message', [[...before, 'me: hi']], ['me: hi', 'doll: failed']],
  ['lacks the message', [before], ['me: hi!']],
])('after a reconnect the service %s', async (_, histories, expected) => {
  store(...histories)
  chat.textTurn.say('hi')
  await loseConnection()
  await wait(14_000)
  expect(shown()).toEqual([...before, ...expected])
})

test('of several texts, those that the service lacks can be sent again one by one', async () => {
  for (const text of ['hi', 'hi', 'one', 'two']) chat.textTurn.say(text)
  store([...before, 'me: hi'])
  await loseConnection()
  expect(shown()).toEqual([...before, 'me: hi', 'me: hi!', 'me: one!', 'me: two!'])

  const resend = (text: string) =>
    chat.list.messages.find(message => message.resend && message.text === text)!.resend!()
  await resend('one')
  expect(FakeSocket.last.sent.at(-1)).toMatchObject({ text: 'one' })
  FakeSocket.last.say({ type: 'tts', state: 'start' })
  say('B.')
  // This one has arrived after all.
  store([...before, 'me: hi', 'me: two', 'doll: C.', 'me: one', 'doll: B.'])
  await resend('two')
  expect(shown()).toEqual([...before, 'me: hi', 'me: hi!', 'me: two', 'doll: C.', 'me: one', 'doll: B.'])
})

async function reopen(options = {}) {
  chat.release()
  chat = stage.chat = createChat({ agentId: '1', ...options }, vi.fn())
  await wait(0)
}

test('texts that the service lacks are in the field when the chat opens again, until its history is cleared', async () => {
  store(before)
  for (const text of ['one', 'two']) chat.textTurn.say(text)
  await loseConnection()
  await reopen()
  expect([chat.composer.draft, chat.composer.inputMode]).toEqual(['one\ntwo', 'text'])

  chat.composer.draft = ''
  FakeSocket.last.greet()
  chat.textTurn.say('one')
  await loseConnection()
  expect(shown().at(-1)).toBe('me: one!')
  emitAppEvent('CHAT_HISTORY_CLEARED', { agentId: '1' })
  await reopen()
  expect(chat.composer.draft).toBe('')
})

test('of the texts that a lost connection left without a reply, the field has those that the history lacks', async () => {
  for (const text of ['one', 'two', 'three']) chat.textTurn.say(text)
  FakeSocket.last.break()
  chat.composer.draft = 'unfinished'
  replies['1/sessions'] = [{ code: 500 }]
  await reopen()
  expect(chat.composer.draft).toBe('unfinished')
  store([...before, 'me: one', 'me: two'])
  await reopen()
  expect(chat.composer.draft).toBe('three\nunfinished')
  store([...before, 'me: one', 'me: two', 'me: three', 'doll: B.'])
  chat.show()
  await wait(0)
  expect(chat.composer.draft).toBe('unfinished')
})

test.each([
  ['chat', 'answers', ''],
  ['chat', 'is dead', 'two'],
  ['trial', 'answers', ''],
  ['trial', 'is dead', 'one\ntwo'],
])('a %s opens again at once, and the socket of the page before %s', async (kind, state, draft) => {
  const options = { trial: kind === 'trial' ? '1' : '' }
  await reopen(options)
  const first = FakeSocket.last
  first.greet()
  for (const text of ['one', 'two']) chat.textTurn.say(text)
  store([...before, 'me: one']) // the second text is stored when the first has its reply
  const opened = reopen(options)
  if (state === 'answers') first.say({ type: 'pong' })
  await opened
  FakeSocket.last.greet()
  await wait(10_000)
  expect(chat.composer.draft).toBe(draft)
})

test('first words that repeat the latest exchange do not hide it for longer than until their reply', async () => {
  store(before)
  const opened = reopen()
  FakeSocket.last.greet()
  chat.textTurn.say('hi')
  await opened
  expect(shown()).toEqual(['me: hi', '…'])
  store(answered)
  FakeSocket.last.say({ type: 'tts', state: 'start' })
  say('B.C.')
  FakeSocket.last.say({ type: 'tts', state: 'stop' })
  await wait(0)
  expect(shown()).toEqual(answered)
})

test('a reply that was cut off is completed', async () => {
  store(answered)
  chat.textTurn.say('hi')
  FakeSocket.last.say({ type: 'tts', state: 'start' })
  say('B.')
  await loseConnection()
  expect(shown()).toEqual(answered)
})

test('a reply that was cut off below a newer text is completed, as is the newer one', async () => {
  const stored = [...before, 'me: hi', 'doll: B.C.', 'me: ok', 'doll: D.']
  chat.textTurn.say('hi')
  FakeSocket.last.say({ type: 'tts', state: 'start' })
  say('B.')
  chat.textTurn.say('ok')
  store(stored.slice(0, 5), stored)
  await loseConnection()
  expect(shown()).toEqual([...stored.slice(0, 5), '…'])
  await wait(2000)
  expect(shown()).toEqual(stored)
})

test('a reply that is lost while an earlier one is still awaited is completed too', async () => {
  store([...before, 'me: hi'])
  chat.textTurn.say('hi')
  await loseConnection()
  await wait(2500)
  chat.textTurn.say('ok')
  const stored = [...before, 'me: hi', 'me: ok', 'doll: B.C.']
  store(stored)
  await loseConnection()
  expect(shown()).toEqual(stored)
})

test.each([
  ['recalled', (message: ChatMessageRecord) => chat.latestExchange.recallCurrentMessage(message)],
  ['followed by a recording', () => chat.list.pushMessage({ role: 'me', type: 'voice', text: 'la' })],
])('a message is %s before the connection is lost: its reply is found', async (_, act) => {
  store(answered)
  chat.textTurn.say('hi')
  await act(chat.list.messages.at(-2)!)
  await loseConnection()
  expect(shown()[3]).toBe('doll: B.C.')
})

test.each([
  ['sends a text again that the service lacks', 'text', before, 'sent'],
  ['sends a card again that the service lacks', 'card', before, 'sent'],
  ['asks for another reply to a text that has arrived', 'text', [...before, 'me: hi'], 'regenerated'],
  ['shows a reply that has come meanwhile', 'text', answered, 'shown'],
] as const)('retry %s', async (_, type, stored, expected) => {
  replies['chat/regenerate'] = [{ code: 0, data: { text: 'D' } }]
  const card = type === 'card' ? settledCard({ kind: 'vow', title: 'x', desc: 'y', emoji: '' }) : undefined
  chat.list.pushMessage({ role: 'me', type, text: card ? '' : 'hi', wireText: 'hi', card })
  chat.textTurn.sendText('hi')
  chat.pendingReply.fail('busy')
  const texts = () => FakeSocket.last.sent.filter(({ text }) => text).length
  const sentBefore = texts()
  store([...stored])
  void chat.latestExchange.retry()
  expect(shown().at(-1)).toBe('…')
  await wait(0)
  expect({
    texts: texts() - sentBefore,
    regenerated: sent.filter(({ path }) => path === 'chat/regenerate').length,
    reply: shown().at(-1),
  }).toEqual(
    {
      sent: { texts: 1, regenerated: 0, reply: '…' },
      regenerated: { texts: 0, regenerated: 1, reply: 'doll: D' },
      shown: { texts: 0, regenerated: 0, reply: 'doll: B.C.' },
    }[expected],
  )
})

test.each([
  ['asks after a lost connection', loseConnection, true],
  ['sends at once after an empty reply', () => FakeSocket.last.say({ type: 'tts', state: 'stop' }), false],
])('a trial has no history, so retry %s', async (_, end, isAsked) => {
  chat.release()
  chat = stage.chat = createChat({ agentId: '1', trial: '1' }, vi.fn())
  FakeSocket.last.greet()
  chat.textTurn.say('hi')
  FakeSocket.last.say({ type: 'tts', state: 'start' })
  await end()
  await wait(14_000)
  expect(shown()).toEqual(['me: hi', 'doll: failed'])
  const sentTexts = () => FakeSocket.last.sent.flatMap(({ text }) => text ?? [])
  const before = sentTexts().length
  void chat.latestExchange.retry()
  await wait(0)
  expect(sentTexts()).toHaveLength(isAsked ? before : before + 1)
  openConfirm.value?.answer(true)
  await wait(0)
  expect(sentTexts().slice(before)).toEqual(['hi'])
})

test('a failed reply to a recalled message is not retried', async () => {
  chat.textTurn.say('oops')
  chat.pendingReply.fail('')
  const [message, reply] = chat.list.messages.slice(-2)
  expect(chat.latestExchange.retryable).toBe(reply)
  await chat.latestExchange.recallCurrentMessage(message)
  expect([chat.latestExchange.retryable, chat.latestExchange.refreshable]).toEqual([undefined, undefined])
})
