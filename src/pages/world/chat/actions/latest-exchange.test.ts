// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { openConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { lost } from '@/api/fake-upload'
import { currentToast } from '@/shell/toast'
import { takeSharePayload } from '@/features/conversation/share-stash'
import { FakeSocket } from '@/features/conversation/fake-socket'
import { createChat, type Chat } from '../chat'
import type { ChatMessageRecord } from '../messages/message'
import { useTestChat } from '../test-chat'

// Only openPage is replaced; the rest of the module stays real, since the chat itself depends on
// it.
vi.mock('@/shell/pages', async original => ({ ...(await original<object>()), openPage: vi.fn() }))

const stage = useTestChat()
const { replies, sent, settle } = stage
let chat: Chat
/** Alternating messages of the user and the doll. */
let [one, a, two, b]: ChatMessageRecord[] = []
/**
 * Returns the record, so that tests can later change it or look for that same object in the list.
 */
const say = (role: 'me' | 'assistant', text: string, more = {}) =>
  chat.list.pushMessage({ role, type: 'text', text, ...more })

// Each test starts with two complete exchanges. The second question carries a quote: 'two' is what
// the bubble shows, and wireText is what the service receives and stores.
beforeEach(() => {
  chat = stage.chat
  one = say('me', 'one')
  a = say('assistant', 'A')
  two = say('me', 'two', { quote: 'A', wireText: 'Re: A\ntwo' })
  b = say('assistant', 'B')
})

/**
 * Reduces the list to one string a row: a pending reply reads '…', and the tip left by a recalled
 * message stands in brackets, as in '(two)'.
 */
const shown = () =>
  chat.list.messages.map(({ type, text, pending }) =>
    pending ? '…' : type === 'recall-tip' ? `(${text})` : text,
  )
const bodiesOf = (end: string) => sent.filter(({ path }) => path === end).map(({ body }) => body)
const toast = () => currentToast.value?.title

/** Sets the history rows that the service returns for this session. */
const keep = (...rows: [id: number, chatType: number, content: string][]) => {
  // Of the chat types, 1 is the user and 2 the doll.
  replies['chat-history/s1'] = [
    { code: 0, data: rows.map(([id, chatType, content]) => ({ id, chatType, content })) },
  ]
}
/**
 * The same four messages as in the list, now with ids. The local ones have none, so a test that
 * expects id 3 for 'two' shows that it was matched to its row, whose content is the wire text.
 */
const kept = () => keep([1, 1, 'one'], [2, 2, 'A'], [3, 1, 'Re: A\ntwo'], [4, 2, 'B'])

function submitEdit(text: string) {
  chat.latestExchange.openEditMessagePanel()
  chat.composer.editDraft = text
  chat.latestExchange.submitEditMessage()
}

test("regenerating keeps the quote of the user's message", async () => {
  replies['chat/regenerate'] = [{ code: 0, data: { sessionId: 's2', text: 'C' } }]
  expect(chat.latestExchange.refreshable).toBe(b)
  chat.latestExchange.refreshLatestReply()
  // Checked before the answer arrives: the old reply has already given way to the pending one, and
  // nothing can be regenerated meanwhile.
  expect([shown(), chat.latestExchange.refreshable]).toEqual([['one', 'A', 'two', '…'], undefined])
  await settle()
  expect(shown()).toEqual(['one', 'A', 'two', 'C'])
  expect(bodiesOf('chat/regenerate')).toMatchObject([{ text: 'Re: A\ntwo', mode: 'refresh' }])
  // The answer named another session, and the chat has moved to it.
  expect(chat.session.sessionId()).toBe('s2')
})

test('after the doll has written again, the last exchange can still be changed', async () => {
  const [c, , d] = [
    say('assistant', 'C'),
    chat.list.pushMessage({ type: 'sep', text: '9:00' }),
    say('assistant', 'D'),
  ]
  expect(chat.latestExchange.refreshable).toBe(b)
  // Both bubbles of the last exchange allow an edit; what the doll added afterwards does not.
  expect([two, b, c, d].map(chat.latestExchange.canEditMessage)).toEqual([true, true, false, false])
  replies['chat/regenerate'] = [{ code: 0, data: { text: 'E' } }]
  chat.latestExchange.refreshLatestReply()
  await settle()
  // E takes the place of B and of C, which followed it directly. D comes after the time separator
  // and stays.
  expect(shown()).toEqual(['one', 'A', 'two', 'E', '9:00', 'D'])
})

test.each([
  ['the doll has written again', { sessionId: 's1' }],
  ['a call has followed', { callSubtitle: true }],
])('with an earlier reply deleted, the last one can still be regenerated after %s', (_, more) => {
  // The list is now one, two, B, C: two questions in a row and then two replies. C must still not
  // be taken for the answer to 'two'.
  chat.list.removeMessage(a)
  say('assistant', 'C', more)
  expect(chat.latestExchange.refreshable).toBe(b)
})

test.each([
  ['the last is regenerated', {}, { code: 0, data: { text: 'E' } }, ['C', 'E']],
  ['the last stays when the request is lost', {}, lost, ['C', 'D']],
  ['both are replaced after a call', { callSubtitle: true }, { code: 0, data: { text: 'E' } }, ['E']],
])('of the replies to two messages in a row, %s', async (_, more, reply, expected) => {
  for (const text of ['three', 'four']) say('me', text, more)
  for (const text of ['C', 'D']) say('assistant', text, more)
  // The history pairs C with 'three' and D with 'four', although the list shows both questions
  // first.
  keep([5, 1, 'three'], [6, 2, 'C'], [7, 1, 'four'], [8, 2, 'D'])
  replies['chat/regenerate'] = [reply]
  chat.latestExchange.refreshLatestReply()
  // Long enough on the fake clock for the lost request to be given up. The history still has D, so
  // D has to be shown again.
  await vi.advanceTimersByTimeAsync(20_000)
  // Leaves out the four messages that each test starts with.
  expect(shown().slice(4)).toEqual(['three', 'four', ...expected])
})

test('of the replies to two messages in a row, the last is retried after it has failed', async () => {
  for (const text of ['three', 'four']) say('me', text)
  say('assistant', 'C')
  const failed = say('assistant', 'failed', { isError: true })
  // The failed reply exists only in the list; the history ends with the unanswered 'four'.
  keep([5, 1, 'three'], [6, 2, 'C'], [7, 1, 'four'])
  replies['chat/regenerate'] = [{ code: 0, data: { text: 'D' } }]
  expect(chat.latestExchange.retryable).toBe(failed)
  await chat.latestExchange.retry()
  await settle()
  // C has moved up between the questions, so the rows now follow the order of the history.
  expect(shown().slice(4)).toEqual(['three', 'C', 'four', 'D'])
})

test('a new reply in an earlier session can be deleted', async () => {
  // The first text is the user's and the rest are the doll's. Each text doubles as its id, which
  // makes the deleted id readable.
  const session = (...texts: string[]) => ({
    code: 0,
    data: texts.map((content, at) => ({ id: content, chatType: at ? 2 : 1, content })),
  })
  replies['1/sessions'] = [{ code: 0, data: [{ sessionId: 's1' }, { sessionId: 's0' }] }]
  // The first answer is the history before the regeneration, the second the one after it.
  replies['chat-history/s0'] = [session('hi', 'A'), session('hi', 'B')]
  replies['chat/regenerate'] = [{ code: 0, data: { text: 'B' } }]
  replies['history/delete'] = [{ code: 0, data: { deleted: 1 } }]
  // The current session has only a greeting from the doll, so the latest exchange lies in the
  // earlier session, which must be loaded before the regeneration.
  keep([1, 2, 'good morning'])
  chat.release()
  chat = stage.chat = createChat({ agentId: '1' }, vi.fn())
  await settle()
  await chat.history.requestNextHistorySession()
  chat.latestExchange.refreshLatestReply()
  await settle()
  await deleteChosen(chat.list.messages.find(({ text }) => text === 'B')!)
  // The id 'B' occurs only in the second history answer, so the earlier session must have been
  // read again to find it.
  expect([bodiesOf('history/delete'), toast()]).toMatchObject([[{ ids: ['B'] }], 'Deleted'])
})

test('regenerating the answer to a picture keeps the picture', async () => {
  replies['chat/regenerate'] = [{ code: 0, data: { text: 'C' } }]
  // Changed in place, so the list already contains the picture. Its bubble has no text of its own,
  // and the request has to take 'Look' from wireText.
  Object.assign(two, { type: 'image', text: '', wireText: 'Look', imageUrl: 'x' })
  chat.latestExchange.refreshLatestReply()
  await settle()
  expect(bodiesOf('chat/regenerate')).toMatchObject([{ text: 'Look', mode: 'refresh' }])
  expect([chat.list.messages[2], shown()[3]]).toEqual([two, 'C'])
})

test('editing replaces the latest user message, whichever bubble was pressed', async () => {
  // A successful answer without a text counts as no reply and leaves an error row.
  replies['chat/regenerate'] = [{ code: 0, data: {} }]
  expect([one, a, two, b].map(chat.latestExchange.canEditMessage)).toEqual([false, false, true, true])
  chat.latestExchange.openEditMessagePanel()
  // The field gets the text of the bubble, without the quote prefix that the wire text has.
  expect(chat.composer.editDraft).toBe('two')
  chat.composer.editDraft = ' three '
  chat.latestExchange.submitEditMessage()
  await settle()
  // The spaces around the new text are gone, and the quote is put in front of it again.
  expect(bodiesOf('chat/regenerate')).toMatchObject([{ text: 'Re: A\nthree', mode: 'edit' }])
  expect(shown()).toEqual(['one', 'A', 'three', 'No reply received, please try again'])
  expect(chat.list.messages.at(-1)!.isError).toBe(true)
})

test('an edit becomes a new draft when more was said on another device meanwhile', async () => {
  // The last two rows are not in the list yet; opening the panel makes them appear.
  keep([1, 1, 'one'], [2, 2, 'A'], [3, 1, 'Re: A\ntwo'], [4, 2, 'B'], [5, 1, 'three'], [6, 2, 'C'])
  chat.latestExchange.openEditMessagePanel()
  await settle()
  expect(shown()).toEqual(['one', 'A', 'two', 'B', 'three', 'C'])
  chat.composer.editDraft = 'four'
  chat.latestExchange.submitEditMessage()
  // Checked without waiting: the submission changes no row, it moves the text to the normal draft
  // and leaves the edit mode.
  expect([shown().length, chat.composer.draft, chat.composer.isEditing]).toEqual([6, 'four', false])
})

// A message from the service is shown as it is, and a missing one is replaced by a general text.
// Code 55001 opens a sheet and shows no toast.
test.each([
  [{ code: 500, msg: 'busy' }, 'busy', undefined],
  [{ code: 0 }, 'Could not regenerate the reply', undefined],
  [{ code: 55001, msg: 'x' }, undefined, 'enable'],
])('an edit refused with %j restores the messages, and keeps the new text', async (refusal, words, sheet) => {
  // The promise stays open until answer is called, so the test can change the list while the
  // request is under way.
  let answer = (_: object) => {}
  replies['chat/regenerate'] = [new Promise(resolve => (answer = resolve))]
  submitEdit('three')
  // Rows are added above and below during the request.
  chat.list.prepend([{ id: 'h1', role: 'me', type: 'text', text: 'long ago' }])
  const last = chat.list.pushMessage({ role: 'me', type: 'text', text: 'and now' })
  answer(refusal)
  await settle()
  // Skips the row added above. The old messages must return between the two new rows, which rules
  // out restoring by a remembered position or from a copy of the whole list.
  expect(chat.list.messages.slice(1)).toEqual([one, a, two, b, last])
  // toEqual would accept a copy; this demands the same object, which other code may still hold.
  expect(chat.list.messages[3]).toBe(two)
  expect([toast(), chat.quota.tileSheet]).toEqual([words, sheet])
  expect([chat.composer.isEditing, chat.composer.editDraft]).toEqual([true, 'three'])
})

test.each([
  ['refresh', [3, 1, 'Re: A\ntwo'], () => chat.latestExchange.refreshLatestReply()],
  [
    'edit',
    [3, 1, 'Re: A\nthree'],
    () => {
      submitEdit('three')
    },
  ],
] as const)(
  'after a lost response, the reply to a %s comes from the history',
  async (_, question, change) => {
    replies['chat/regenerate'] = [lost]
    replies['1/sessions'] = [{ code: 0, data: [{ sessionId: 's1' }] }]
    say('assistant', 'and more')
    // The history as it was before the change, so the first look after the lost response finds
    // nothing new.
    keep([1, 1, 'one'], [2, 2, 'A'], [3, 1, 'Re: A\ntwo'], [4, 2, 'B'], [6, 2, 'and more'])
    change()
    await vi.advanceTimersByTimeAsync(1000)
    // Now the reply has a new row, 5, and the later 'and more' is gone, as it must be from the
    // list too.
    keep([1, 1, 'one'], [2, 2, 'A'], [...question], [5, 2, 'C'])
    await vi.advanceTimersByTimeAsync(1000)
    // "Re: A\n" has six characters, so the slice leaves 'two' or 'three'.
    expect(shown()).toEqual(['one', 'A', question[2].slice(6), 'C'])
    // The change is sent once; after the loss only the history is read, and the user sees no
    // error.
    expect([bodiesOf('chat/regenerate').length, toast()]).toEqual([1, undefined])
  },
)

test('an edited message is in the field of the next page only if it was refused', async () => {
  let answer = (_: object) => {}
  replies['chat/regenerate'] = [new Promise(resolve => (answer = resolve))]
  kept()
  submitEdit('three')
  chat.release()
  chat = stage.chat = createChat({ agentId: '1' }, vi.fn())
  await settle()
  // While the outcome is open, the new page shows the history as it is and does not offer the
  // edited text.
  expect([shown().at(-2), chat.composer.draft]).toEqual(['two', ''])
  // The request belongs to the page that was left, yet its refusal must reach the draft of the
  // page now open.
  answer({ code: 500 })
  await settle()
  expect(chat.composer.draft).toBe('three')
})

test('a reply that is replaced after the page was left shows on the next one', async () => {
  let answer = (_: object) => {}
  replies['chat/regenerate'] = [new Promise(resolve => (answer = resolve))]
  kept()
  chat.latestExchange.refreshLatestReply()
  chat.release()
  chat = stage.chat = createChat({ agentId: '1' }, vi.fn())
  await settle()
  expect(shown().at(-1)).toBe('B')
  // Set before the request is answered, so that a page reading the history upon the answer finds
  // C.
  keep([1, 1, 'one'], [2, 2, 'A'], [3, 1, 'Re: A\ntwo'], [5, 2, 'C'])
  answer({ code: 0, data: { text: 'C' } })
  await settle()
  expect(shown().at(-1)).toBe('C')
})

test('a recalled message is deleted on the service and can be edited again', async () => {
  kept()
  replies['history/delete'] = [{ code: 0, data: { deleted: 1 } }]
  await chat.latestExchange.recallCurrentMessage(two)
  expect(shown()).toEqual(['one', 'A', '(two)', 'B'])
  expect(bodiesOf('history/delete')).toMatchObject([{ ids: [3] }])
  // After the recall the exchange has no question left: neither B nor the older 'one' can start an
  // edit.
  expect([b, one].map(chat.latestExchange.canEditMessage)).toEqual([false, false])
  expect([chat.latestExchange.refreshable, toast()]).toEqual([undefined, undefined])

  chat.composer.draft = 'unfinished'
  chat.latestExchange.editRecalledMessage(two)
  // The recalled text goes in front of what was already typed, on a line of its own, and the quote
  // returns as a quote, not as a "Re:" prefix.
  expect([chat.composer.draft, chat.composer.quotedText]).toEqual(['two\nunfinished', 'A'])
  expect(shown()).toEqual(['one', 'A', 'B'])
})

test('a recall reaches the service while the socket is closed', async () => {
  kept()
  // With the socket broken, the recall can only succeed through the separate delete request.
  FakeSocket.last.break({ code: 1008, reason: 'QUOTA_LIMIT' })
  await chat.latestExchange.recallCurrentMessage(two)
  expect(bodiesOf('history/delete')).toMatchObject([{ ids: [3] }])
})

test('a quote is sent as one shortened first line', () => {
  chat.composer.quote(' one\n\n' + 'x'.repeat(150))
  chat.composer.draft = 'yes'
  chat.textTurn.sendDraft()
  // Line breaks become one space and the ends are trimmed. "one " has 4 characters, so 116 of the
  // 150 x's fill the limit of 120 before the dots.
  const quote = `one ${'x'.repeat(116)}...`
  expect(FakeSocket.last.sent.at(-1)!.text).toBe(`Re: ${quote}\nyes`)
  expect(chat.list.messages.at(-2)).toMatchObject({ text: 'yes', quote })
  expect(chat.composer.quotedText).toBe('')
})

async function deleteChosen(...messages: ChatMessageRecord[]) {
  chat.selection.enterSelectionMode(messages[0], 'delete')
  for (const message of messages.slice(1)) chat.selection.onMsgRowTap(message)
  // Not awaited yet, because it waits for the dialog that the next line answers; awaiting it here
  // would hang.
  const done = chat.selection.confirmDeleteSelected()
  openConfirm.value!.answer(true)
  await settle()
  const during = shown()
  await done
  return during
}

test.each([
  ['all of it', { code: 0, data: { deleted: 2 } }, ['A', 'B'], 'Deleted'],
  [
    'a part of it',
    { code: 0, data: { deleted: 1 } },
    ['A', 'B'],
    'Some records failed to delete and may reappear',
  ],
  ['nothing', { code: 500 }, ['one', 'A', 'two', 'B'], 'Delete failed, messages restored'],
])('of two selected messages the service deletes %s', async (_, reply, rows, words) => {
  kept()
  replies['history/delete'] = [reply]
  // Chosen in reverse, while the ids are sent in the order of the list.
  await deleteChosen(two, one)
  expect(bodiesOf('history/delete')).toMatchObject([{ ids: [1, 3] }])
  // Only a complete failure brings the rows back. After a partial one both stay hidden, and the
  // warning says that they may reappear.
  expect([shown(), toast(), chat.selection.purpose]).toEqual([rows, words, undefined])
})

test('deleting a message without a history id shows a warning', async () => {
  // The history has no row for B, so no id can be found: B leaves the list, but no delete request
  // is sent.
  keep([1, 1, 'one'])
  await deleteChosen(b)
  expect([shown(), toast()]).toEqual([['one', 'A', 'two'], 'Some records failed to delete and may reappear'])
  expect(bodiesOf('history/delete')).toEqual([])
})

test('at most twenty messages are shared, and only those with text or a picture', async () => {
  const card = chat.list.pushMessage({ role: 'me', type: 'card', text: '' })
  chat.selection.enterSelectionMode(card, 'share')
  chat.selection.confirmShareSelected()
  // The selection stays open after the refusal, so the user can add to it.
  expect([toast(), chat.selection.purpose]).toEqual(['Nothing to share', 'share'])

  const more = Array.from({ length: 18 }, (_, index) =>
    chat.list.pushMessage({ role: 'me', type: 'text', text: `${index}` }),
  )
  // The card, eighteen numbers and 'two' make twenty; 'one' would be the next and is refused.
  for (const message of [...more, two, one]) chat.selection.onMsgRowTap(message)
  expect([toast(), chat.selection.selected.length]).toEqual(['You can pick up to 20', 20])
  chat.selection.confirmShareSelected()
  expect(openPage).toHaveBeenCalledWith(
    'pages/world/foster/share/index',
    expect.objectContaining({ agentId: '1' }),
  )
  const payload = takeSharePayload('doll', '1')!
  // One fewer than selected, because the card has neither text nor picture.
  expect(payload.messages).toHaveLength(19)
  // 'two' was tapped after the numbers but comes first, so the payload follows the list, not the
  // taps.
  expect(payload.messages[0]).toEqual({ role: 'me', type: 'text', text: 'two', quote: 'A', imageUrl: '' })
  expect(takeSharePayload('doll', '1')).toBeUndefined()

  // The share page closed before it had loaded: the messages never show on another doll's card.
  chat.selection.enterSelectionMode(one, 'share')
  chat.selection.confirmShareSelected()
  // Asking for another doll yields nothing and also discards what was stored, as the next line
  // shows.
  expect(takeSharePayload('doll', '2')).toBeUndefined()
  expect(takeSharePayload('doll', '1')).toBeUndefined()
})

test('an earlier version replaces the latest reply', async () => {
  const versions = [{ text: 'Z' }, { text: 'B', current: true }]
  replies['regenerate/history'] = [{ code: 0, data: { versions } }]
  // The answers are used in order: the first choice is refused, the second accepted.
  replies['regenerate/select'] = [
    { code: 500, msg: 'busy' },
    { code: 0, data: {} },
  ]
  // Made a voice reply, to check that picking a version with only a text also changes its type.
  Object.assign(b, { type: 'voice', clips: ['u'] })
  await chat.replyVersions.loadRegenHistory()
  expect([a, b].map(chat.replyVersions.canPickVersion)).toEqual([false, true])
  chat.replyVersions.openRegenHistory(b)
  await chat.replyVersions.selectRegenVersion(versions[0])
  // A refused choice leaves the reply as it was and the panel open for another try.
  expect([b.text, toast(), chat.replyVersions.showRegenHistory]).toEqual(['B', 'busy', true])
  await chat.replyVersions.selectRegenVersion(versions[0])
  expect([b.type, b.text, chat.replyVersions.showRegenHistory]).toEqual(['text', 'Z', false])
})
