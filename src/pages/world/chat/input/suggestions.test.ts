// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { FakeSocket } from '@/features/conversation/fake-socket'
import type { Chat } from '../chat'
import { useTestChat } from '../test-chat'

const stage = useTestChat()
const { replies, sent, settle } = stage
let chat: Chat
beforeEach(async () => {
  chat = stage.chat
  // Five entries, one of them blank and one padded with spaces, cover trimming, filtering and the
  // limit: 1, 2 and 3 remain.
  replies['chat/suggestions'] = [{ code: 0, data: { suggestions: [' 1 ', '', '2', '3', '4'] } }]
  chat.list.pushMessage({ role: 'assistant', type: 'text', text: 'hi' })
  await settle()
})
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
/**
 * The items stay in place after hiding, so the visibility has to be checked as well.
 */
const offered = () => (chat.suggestions.suggestVisible ? chat.suggestions.suggestItems : [])
const asked = () => sent.filter(({ path }) => path === 'chat/suggestions').length

test('three replies are suggested after the idle time, and a tap sends one', async () => {
  // The idle time is 45 seconds: nothing at 44, and a request one second later.
  await wait(44)
  expect(offered()).toEqual([])
  await wait(1)
  await vi.waitFor(() => expect(offered()).toEqual(['1', '2', '3']))
  chat.suggestions.sendSuggestion('2')
  expect(offered()).toEqual([])
  expect(FakeSocket.last.sent.at(-1)!.text).toBe('2')
  await wait(90)
  expect(asked()).toBe(1)
})

test('every input restarts the idle timer', async () => {
  await wait(9)
  // A space doesn't count as writing, yet it changes the draft and restarts the timer. The request
  // is due 45 seconds after this point, 54 after the start.
  chat.composer.draft = ' '
  await settle()
  await wait(44)
  expect(asked()).toBe(0)
  await wait(1)
  await vi.waitFor(() => expect(offered()).toHaveLength(3))
  chat.composer.draft = 'h'
  await settle()
  expect(offered()).toEqual([])
  // With a real letter in the draft the timer may run out twice over without a second request.
  await wait(90)
  expect(asked()).toBe(1)
})

test('suggestions dismissed while loading are not shown', async () => {
  let answer = (_: object) => {}
  // Put in front of the response from `beforeEach`, so the first request hangs until `answer` is
  // called.
  replies['chat/suggestions'].unshift(new Promise(resolve => (answer = resolve)))
  chat.suggestions.toggleQuickReply()
  expect([chat.suggestions.suggestVisible, chat.suggestions.suggestLoading]).toEqual([true, true])
  // The tap cancels the running load, and the late response must then neither fill nor reopen the
  // panel.
  chat.suggestions.onChatAreaTap()
  answer({ code: 0, data: { suggestions: ['late'] } })
  await settle()
  expect([chat.suggestions.suggestVisible, chat.suggestions.suggestLoading]).toEqual([false, false])
})

test.each([{ code: 500 }, { code: 0, data: { suggestions: [' '] } }])(
  'fallback suggestions are shown for the response %j',
  async reply => {
    // A failed request and a list with nothing but blanks end the same way, with three built-in
    // texts.
    replies['chat/suggestions'] = [reply]
    chat.suggestions.toggleQuickReply()
    await settle()
    expect(offered()).toEqual(['Mm-hmm, and then?', 'Haha, go on~', 'Tell me more!'])
  },
)
