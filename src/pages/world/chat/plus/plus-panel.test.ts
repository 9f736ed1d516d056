// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { currentToast } from '@/shell/toast'
import { FakeSocket } from '@/features/conversation/fake-socket'
import type { Chat } from '../chat'
import { hbTypes } from './plus-panel'
import { useTestChat } from '../test-chat'

/**
 * One stage serves the whole suite, but its chat is read again before each test, so no test may
 * keep the chat of an earlier one.
 */
const stage = useTestChat()
const { replies, sent, settle } = stage
let chat: Chat
beforeEach(() => {
  chat = stage.chat
  // decisionDelay gives 1000 + floor(0.5 * 2001) = 2000 ms, and the random packet draws 0.5 * 20 +
  // 1 = 11.00.
  vi.spyOn(Math, 'random').mockReturnValue(0.5) // a decision after two seconds, and 11 in a random packet
})

/**
 * The async variant also lets promise callbacks run between timers, which decide needs because its
 * second timer starts only after the first await has finished.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)
/**
 * Looks the card up on each call, because decide replaces message.card with a new object and a
 * kept reference would go stale.
 */
const card = () => chat.list.messages.find(message => message.card)?.card
const sentTexts = () => FakeSocket.last.sent.filter(({ text }) => text).map(({ text }) => text as string)
const judged = (outcome: string) => ({ code: 0, data: { outcome } })
const later = (ms: number, reply: object) =>
  new Promise<object>(resolve => setTimeout(() => resolve(reply), ms))

// The third row shows that request time counts towards the wait: the reply takes 3000 ms of a 2000
// ms delay, so the remaining time is negative, the first wait shrinks to 0 and only the 360 ms
// animation follows, 3360 ms in total.
test.each([
  ['is kept', () => judged('KEPT'), 2000, { outcome: 'taken', foot: 'Accepted · 20:00' }, 'you kept it'],
  ['comes back', () => judged('RETURNED'), 2000, { outcome: 'back' }, 'you sent the money back'],
  ['is judged late', () => later(3000, judged('KEPT')), 3360, { outcome: 'taken' }, 'you kept it'],
])('a transfer that %s', async (_, reply, ms, decision, words) => {
  replies['transfer/judge'] = [reply()]
  chat.plusPanel.onPlusItem('pay')
  chat.plusPanel.payAmount = '7.'
  chat.plusPanel.sendPlusAction()
  // These hold without any waiting, since the sheet closes and the card is pushed before the first
  // await. The typed "7." has become 7.00.
  expect([chat.plusPanel.isSheetOpen, card()?.big, card()?.decision]).toEqual([false, '¥7.00', 'pending'])
  await wait(ms - 1)
  // One millisecond before the end the animation is still running, and the service has not been
  // told of the card yet.
  expect([card()?.decision, sentTexts()]).toEqual(['resolving', []])
  await wait(2)
  expect(card()).toMatchObject({ ...decision, decision: undefined })
  expect(sentTexts()).toEqual([expect.stringContaining(words)])
  expect(chat.list.messages.at(-1)).toMatchObject({ role: 'assistant', pending: true })
  expect(sent.find(({ path }) => path === 'transfer/judge')!.body).toEqual({
    agentId: '1',
    amount: '7.00',
    note: "Milk tea's on me",
  })
})

// A refusal shows the service's own message, while a server error and a reply without data both
// show the general text.
test.each([
  ['refuses it', { code: 1, msg: 'Not today' }, 'Not today'],
  ['has a server error', { code: 500, msg: 'Bad Gateway' }, "The transfer didn't go through"],
  ['says nothing', { code: 0 }, "The transfer didn't go through"],
])('a transfer is removed when the service %s', async (_, reply, toast) => {
  replies['transfer/judge'] = [reply]
  chat.plusPanel.onPlusItem('pay')
  chat.plusPanel.payAmount = '7'
  chat.plusPanel.sendPlusAction()
  await settle()
  expect(currentToast.value?.title).toContain(toast)
  // The sheet is open again with the amount that was sent, so the typed "7" returns in its
  // normalized form.
  expect([chat.plusPanel.isSheetOpen, chat.plusPanel.payAmount]).toEqual([true, '7.00'])
  // Far longer than the 2000 ms delay, to prove that no decision fires for the removed card.
  await wait(5000)
  expect([chat.list.messages, sentTexts()]).toEqual([[], []])
})

test('a random red packet shows its amount once it is open', async () => {
  chat.plusPanel.onPlusItem('hb')
  chat.plusPanel.pickHbType(hbTypes[1])
  chat.plusPanel.sendPlusAction()
  expect(card()).toMatchObject({ note: 'Random · ¥??.??', inside: undefined })
  await wait(2000)
  // The note keeps its question marks, since settling only changes the outcome, the inside, the
  // foot and the decision.
  expect(card()).toMatchObject({ note: 'Random · ¥??.??', inside: '¥11.00', foot: 'Opened · got ¥11.00' })
  expect(sentTexts()[0]).toContain('[Red packet Random ¥11.00 · wish: Try your luck')
})

// Each action happens 1000 ms into a 2000 ms delay, while the card is still pending. The number is
// how many texts must have been sent in the end.
test.each<[string, () => unknown, number]>([
  ['a deleted card is not sent', () => chat.list.removeMessage(chat.list.messages[0]), 0],
  ['when the user leaves, the card is sent at once', () => chat.release(), 1],
  [
    'without a connection the decision waits',
    async () => {
      FakeSocket.last.break()
      // The timer has run out long ago, but wait also needs a ready connection, so the card has
      // not even reached "resolving".
      await wait(9000)
      expect(card()).toMatchObject({ decision: 'pending', inside: undefined })
      FakeSocket.last.greet()
    },
    1,
  ],
])('%s', async (_, act, count) => {
  chat.plusPanel.onPlusItem('hb')
  chat.plusPanel.sendPlusAction()
  await wait(1000)
  await act()
  await settle()
  // Leaves room for the 360 ms animation, which only starts once the connection is back.
  await wait(1000)
  // Counts over all sockets, so a text is found whichever connection carried it.
  expect(FakeSocket.all.flatMap(({ sent }) => sent).filter(({ text }) => text)).toHaveLength(count)
})

test('an invalid amount is not sent', () => {
  chat.plusPanel.onPlusItem('hb')
  chat.plusPanel.hbAmount = '0.0'
  // A missing gesture is what blocks the sending; for kinds without options it leads to the toast
  // below.
  expect(chat.plusPanel.gesture).toBeUndefined()
  chat.plusPanel.sendPlusAction()
  expect([currentToast.value?.title, chat.plusPanel.isSheetOpen, chat.list.messages]).toEqual([
    'Enter a red packet amount from ¥0.01 to ¥200',
    true,
    [],
  ])
})

const titles = () => chat.plusPanel.options.options.map(({ title }) => title)

test("the sheet lists the service's options, then built-in ones", async () => {
  const options = [
    { title: ' Cocoa ', description: 'Hot', icon: '' },
    { t: 'Coffee on me', d: 'Iced', i: '☕' },
    { title: 'Without words' },
  ]
  // The first opening gets the options, and a failure is queued for the next request.
  replies['chat/action-suggestions'] = [{ code: 0, data: { options } }, { code: 500 }]
  chat.plusPanel.onPlusItem('treat')
  // Does nothing at all: without a gesture, a sheet with options returns early, with no toast and
  // still open.
  chat.plusPanel.sendPlusAction() // the options are still loading
  await settle()
  // Titles are trimmed, the short field names t, d and i are accepted too, and the entry without a
  // description is dropped.
  expect(titles()).toEqual(['Cocoa', 'Coffee on me', 'Milk tea on me', 'Late-night bite'])
  expect(chat.plusPanel.options.options.map(({ icon }) => icon)).toEqual(['T', '☕', 'T', 'N'])

  chat.plusPanel.options.chosen = 1
  chat.plusPanel.sendPlusAction()
  expect(card()).toMatchObject({ big: 'Coffee on me', note: 'Iced', emoji: '☕' })
  expect(sentTexts()[0]).toContain('[Treat: Coffee on me · Iced')

  chat.plusPanel.onPlusItem('treat')
  await settle()
  // The failure does not empty the list: the same number of entries is on offer.
  expect(titles()).toHaveLength(4)
})

test('a response for a closed sheet is ignored', async () => {
  const make = (title: string) => ({ code: 0, data: { options: [{ title, description: 'x' }] } })
  // The old reply would arrive at 900 ms, when the second sheet has long been showing its own
  // options.
  replies['chat/action-suggestions'] = [later(900, make('old')), make('new')]
  chat.plusPanel.onPlusItem('loc')
  await wait(100)
  chat.plusPanel.closePlusSheet()
  chat.plusPanel.onPlusItem('vow')
  await wait(2000)
  expect(titles()[0]).toBe('new')
})
