// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { lost } from '@/api/fake-upload'
import { currentToast } from '@/shell/toast'
import { FakeSocket } from '@/features/conversation/fake-socket'
import type { Chat } from '../chat'
import { friendlyServerMsg } from '../failure'
import { useTestChat } from '../test-chat'

// Permission, file choice and recorder are replaced, because the test environment has no device
// behind them. The code from the recording or file up to the request stays real.
vi.mock('@/utils/app/permissions', () => ({ ensurePermission: async () => true }))
vi.mock('@/utils/media/choose-image', () => ({
  chooseImageWithPermission: async () => [new File(['x'], 'a.png')],
}))
vi.mock('@/platform/recorder', () => ({
  prepareRecording() {},
  Recording: class {
    /**
     * Stopping yields a function that produces the sound, not the sound itself. The voice input
     * calls that function within each sending attempt.
     */
    stop = () => async () => new Blob(['sound'])
    cancel() {}
  },
}))

const stage = useTestChat()
const { replies, settle } = stage
let chat: Chat
beforeEach(() => {
  chat = stage.chat
})

/**
 * Holds the button for `ms` of fake time. The first `settle` lets the asynchronous start finish,
 * so that the clock moves during the recording and not before it.
 */
async function speak(ms = 1000) {
  void chat.voiceInput.talk.start(700)
  await settle()
  vi.advanceTimersByTime(ms)
  await chat.voiceInput.talk.release()
  await settle()
}
/**
 * One line per message, with an empty text leaving two spaces in a row. The durations in seconds
 * show the rounding: 500 ms gives 1 and 2600 ms gives 3.
 */
const shown = () =>
  chat.list.messages.map(({ role, type, text, duration }) => `${role} ${type} ${text} ${duration}"`)

// The columns are the press in milliseconds, the service's response, the expected rows and the
// toast, if one is due. The presses of 499 and 500 ms mark both sides of the shortest accepted
// recording. A refused message keeps its row, and no reply row is left behind.
test.each([
  ['a short press sends nothing', 499, {}, [], 'Too short'],
  [
    'a reply with audio',
    500,
    { code: 0, data: { sttText: 'hi', text: 'hello', replyAudioUrl: 'u', replyDuration: 3 } },
    ['me voice hi 1"', 'assistant voice hello 3"'],
  ],
  [
    'a reply without audio',
    2600,
    { code: 0, data: { replyText: 'hello' } },
    ['me voice  3"', 'assistant text hello 1"'],
  ],
  ['no answer', 1000, { code: 0, data: { sttText: 'hi' } }, ['me voice hi 1"']],
  ['a refusal', 1000, { code: 500, msg: 'busy' }, ['me voice  1"'], 'busy'],
  ['a refusal without a reason', 1000, { code: 500 }, ['me voice  1"'], 'Failed to send voice'],
  [
    'a session that is expired on the retry too',
    1000,
    { code: 1, msg: 'Session 7 not found' },
    ['me voice  1"'],
    'Reconnecting, please try again shortly',
  ],
])('a voice message: %s', async (_, ms, reply, rows, toast = undefined) => {
  replies['chat/audio'] = [reply]
  await speak(ms)
  expect(shown()).toEqual(rows)
  expect(currentToast.value?.title).toBe(toast)
})

test.each([
  ['recording', 'chat/audio', speak, { id: 1, chatType: 1, content: 'hi', audioId: 'a' }],
  [
    'picture',
    'chat/vision',
    () => chat.pictureInput.handlePickImage(),
    { id: 1, chatType: 1, chatDataType: 3 },
  ],
] as const)('a %s that fails is sent again, but not if the service has it', async (_, path, send, row) => {
  // This answer waits third in line behind a refusal and a lost connection. It would be used only
  // by a third upload, which must not happen.
  const answer = { code: 0, data: { sttText: 'hi', text: 'hello' } }
  const uploads = () => stage.sent.filter(request => request.path === path).length
  replies[path] = [{ code: 500, msg: 'busy' }, lost, answer]
  await send()
  const [message] = chat.list.messages
  expect(chat.list.messages).toHaveLength(1)

  // The service knows the session but has no record of the message yet. The search after the lost
  // upload thus finds nothing, and the message must stay resendable.
  replies['1/sessions'] = [{ code: 0, data: [{ sessionId: 's1' }] }]
  replies['chat-history/s1'] = [{ code: 0, data: [] }]
  void message.resend!()
  await vi.advanceTimersByTimeAsync(6000)
  expect([uploads(), !!message.resend]).toEqual([2, true])

  // The stored record has to carry the question as it was sent. For a picture without a caption
  // that is the default question in `wireText`, not the empty text on display.
  const content = path === 'chat/vision' ? message.wireText : 'hi'
  replies['chat-history/s1'] = [{ code: 0, data: [{ ...row, content }, { content: 'hello' }] }]
  await message.resend!()
  // Still two uploads: the last resend took the reply from the history, and with that the message
  // can no longer be resent.
  expect([uploads(), message.resend, chat.list.messages[1].text]).toEqual([2, undefined, 'hello'])
})

test('a picture without a question can be deleted', async () => {
  replies['chat/vision'] = [{ code: 0, data: { text: 'a cat' } }]
  await chat.pictureInput.handlePickImage()
  // The question is taken from the actual request and put into the history record. The test
  // therefore fails if deleting looks for the empty caption instead of the text that the service
  // stored.
  const content = (stage.sent.find(({ path }) => path === 'chat/vision')!.body as FormData).get('question')
  replies['chat-history/s1'] = [{ code: 0, data: [{ id: 7, chatType: 1, chatDataType: 3, content }] }]
  replies['history/delete'] = [{ code: 0, data: { deleted: 1 } }]
  expect(await chat.selection.deleteStored([chat.list.messages[0]])).toBe(true)
})

// The last row is recognised by its message, not by its code. It blocks the chat and shows the
// prompt, but opens no sheet.
test.each([
  [{ code: 55001 }, 'enable', 'Turn on tile spending to keep chatting'],
  [{ code: 55002 }, 'recharge', 'Top up tiles to keep chatting'],
  [{ code: 500, msg: '今日用量已达上限' }, undefined, 'Turn on tile spending to keep chatting'],
])('the error %j blocks the chat and shows a prompt', async (refusal, sheet, way) => {
  replies['chat/audio'] = [refusal]
  await speak()
  expect([chat.quota.chatBlocked, chat.quota.tileSheet, chat.quota.prompt?.text]).toEqual([true, sheet, way])
  expect(currentToast.value).toBeNull()
  expect(chat.session.canTapRetry).toBe(false)

  // The sheet opens automatically only once.
  chat.quota.tileSheet = undefined
  // In the first two rows a sheet has already opened and been closed, so it stays closed. In the
  // last row none has opened yet, so this shortage opens the one for recharging.
  chat.quota.handleShortage('TILE_EMPTY')
  expect(chat.quota.tileSheet).toBe(sheet ? undefined : 'recharge')
})

// With spending enabled, an unknown balance leaves the chat open and only a balance of 0 closes
// it. Three tiles don't help while spending is off; then the chat waits for the reset.
test.each([
  [{ tileConsumeEnabled: true }, 'open'],
  [{ tileConsumeEnabled: true, tileBalance: 3 }, 'open'],
  [{ tileConsumeEnabled: true, tileBalance: 0 }, 'Out of tiles. Please top up'],
  [{ tileBalance: 3 }, 'Resets in 4h 0m'],
])('without free characters, %j: %s', (state, expected) => {
  Object.assign(chat.quota, { quotaRemaining: 0 }, state)
  const { chatBlocked, resetTextShort, blockedText } = chat.quota
  expect(chatBlocked ? resetTextShort || blockedText : 'open').toBe(expected)
})

test.each([
  ['QUOTA_LIMIT', 'Resets in 1m'],
  ['TILE_EMPTY', ''],
])('after %s the chat reconnects once the service has begun the new day', async (reason, hint) => {
  FakeSocket.last.break({ code: 1008, reason })
  // The reset is 4 hours away at the start, so after 3 hours and 59 minutes one minute is left.
  await vi.advanceTimersByTimeAsync(3 * 3_600_000 + 59 * 60_000)
  expect([chat.quota.chatBlocked, chat.quota.resetTextShort]).toEqual([true, hint])
  // Now 9 minutes past the expected reset. The time alone must not open the chat, since the
  // service hasn't confirmed the new day.
  await vi.advanceTimersByTimeAsync(10 * 60_000) // the service's clock is behind
  expect(chat.quota.chatBlocked).toBe(true)
  replies['member/usage'] = [{ code: 0, data: { dailyChatCharLimit: 300, dailyChatCharUsed: 0 } }]
  await vi.advanceTimersByTimeAsync(90_000)
  FakeSocket.last.greet()
  expect(chat.session.statusText).toBe('Online')
})

// The length limit includes 40 characters and is applied after trimming. Markup or a gateway
// status gives the busy text, while a blank or overlong message gives the fallback.
test.each([
  [' 换一张试试 ', '换一张试试'],
  ['x'.repeat(40), 'x'.repeat(40)],
  ['x'.repeat(41), 'failed'],
  ['  ', 'failed'],
  ['502 Bad Gateway', 'Image recognition service is busy, please try again later'],
  ['<b>no</b>', 'Image recognition service is busy, please try again later'],
])('the picture error "%s" is shown as: %s', (message, expected) => {
  expect(friendlyServerMsg(message, 'failed')).toBe(expected)
})
