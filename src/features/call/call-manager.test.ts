import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startSilence } from '@/platform/audio-focus'
import { openConfirm } from '@/shell/dialogs'
import { onAppEvent } from '@/shell/events'
import { pageStack, type Page } from '@/shell/pages'
import { callRoute } from '@/shell/routes'
import { currentToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { callManager } from './call-manager'
import { currentCall } from './current-call'
import { FakeSocket } from '@/features/conversation/fake-socket'

const sound = {
  isSupportedByJs: vi.fn(() => true),
  initializeByJs: vi.fn((): unknown => true),
  onVolumeByJs: vi.fn(),
  onStateByJs: vi.fn(),
  startByJs: vi.fn(async (_onFrame: (frame: string) => void, _onError: (error: object) => void) => {}),
  feedPlaybackByJs: vi.fn(),
  setMutedByJs: vi.fn(),
  setSpeakerByJs: vi.fn(),
  stopByJs: vi.fn(),
}
const ticket = { ticket: 't 1', wsUrl: 'ws://doll/call', remainingSeconds: 600 }
/** Responses to the ticket requests, in order; the last one repeats. */
let replies: object[] = []
const prepare = vi.fn(async () => {
  const reply = replies.length > 1 ? replies.shift()! : replies[0]
  return new Response(JSON.stringify(reply))
})

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const call = () => currentCall.value!
const doll = { id: '7', name: '月见', avatar: '' }

async function dial() {
  callManager.start({ ...doll })
  await seconds(0)
}
/** Starts a call and lets it run for the given seconds. */
async function talk(since = 0) {
  await dial()
  FakeSocket.last.greet()
  await seconds(since)
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('window', { quenvaleHost: { osName: 'ios', plugins: { vesmoroVoiceCall: sound } } })
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('fetch', prepare)
  FakeSocket.all = []
  replies = [{ code: 0, data: ticket }]
  pageStack.splice(0, Infinity, { route: callRoute, record: {}, hooks: { unload: [] } } as unknown as Page)
})
afterEach(() => {
  callManager.clear()
  vi.clearAllMocks()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('audio flows both ways, and subtitles reach the chat', async () => {
  const words: unknown[] = []
  const stop = onAppEvent('call:subtitle', payload => words.push(payload))
  await dial()
  expect(call()).toMatchObject({ phase: 'calling', remainingSec: 600 })
  expect(FakeSocket.last.url).toBe('ws://doll/call?ticket=t%201')
  FakeSocket.last.greet()
  await seconds(3)
  expect(call()).toMatchObject({ phase: 'in_call', elapsedSec: 3, remainingSec: 597 })

  sound.startByJs.mock.lastCall![0](btoa('mic'))
  const [hello, listen, frame] = FakeSocket.last.sent
  expect(hello.audio_params).toEqual({ format: 'pcm', sample_rate: 16000, channels: 1 })
  expect(listen).toEqual({ type: 'listen', state: 'start', mode: 'realtime' })
  expect(new TextDecoder().decode(frame as unknown as ArrayBuffer)).toBe('mic')

  FakeSocket.last.say({ type: 'stt', text: '在吗' })
  FakeSocket.last.say({ type: 'stt', text: '' })
  FakeSocket.last.say({ type: 'tts', state: 'sentence_start', text: '在呢。' })
  FakeSocket.last.say({ type: 'call', remaining: 90 })
  expect(words).toEqual([
    { agentId: '7', text: '在吗', role: 'me' },
    { agentId: '7', text: '在呢。', role: 'assistant' },
  ])
  expect(call()).toMatchObject({ subtitle: '在呢。', subtitleRole: 'assistant', remainingSec: 90 })

  // `speaking` stays true for 400 ms after the last frame.
  for (let n = 0; n < 12; n++) {
    FakeSocket.last.onmessage({ data: new TextEncoder().encode('doll').buffer })
    await seconds(0.06)
    expect(call().speaking).toBe(true)
  }
  expect(sound.feedPlaybackByJs).toHaveBeenLastCalledWith(btoa('doll'))
  await seconds(0.33)
  expect(call().speaking).toBe(true)
  await seconds(0.02)
  expect(call().speaking).toBe(false)
  stop()
})

test('a lost socket reconnects with a new ticket while the call timer pauses', async () => {
  await talk(5)
  replies = [
    { code: 500, msg: '忙' },
    { code: 0, data: { ...ticket, ticket: 'second' } },
  ]
  FakeSocket.last.break()
  expect(call().phase).toBe('reconnecting')
  await seconds(1.9)
  expect(prepare).toHaveBeenCalledTimes(1)
  await seconds(2.1)
  expect(prepare).toHaveBeenCalledTimes(3)
  expect(FakeSocket.last.url).toContain('ticket=second')
  FakeSocket.last.greet()
  await seconds(1)
  expect(call()).toMatchObject({ phase: 'in_call', elapsedSec: 6 })
  expect(sound.startByJs).toHaveBeenCalledTimes(1)
  expect(sound.stopByJs).not.toHaveBeenCalled()

  // The 30 seconds restart with each disconnect.
  await seconds(28)
  FakeSocket.last.break()
  await seconds(29)
  expect(call().phase).toBe('reconnecting')
})

test.each([
  ['every ticket is refused', { code: 500, msg: '忙' }],
  ['no socket ever connects', { code: 0, data: ticket }],
])('the call ends 30 seconds after a disconnect when %s', async (_, reply) => {
  await talk(5)
  replies = [reply]
  FakeSocket.last.break()
  await seconds(29.9)
  expect(call().phase).toBe('reconnecting')
  await seconds(0.1)
  expect(call()).toMatchObject({ phase: 'ended', errorText: 'call.lost', elapsedSec: 5 })
  expect(sound.stopByJs).toHaveBeenCalledTimes(1)
  const tickets = prepare.mock.calls.length
  await seconds(60)
  expect(prepare).toHaveBeenCalledTimes(tickets)
})

test.each([
  ['closes the socket', () => FakeSocket.last.break({ code: 1008, reason: 'call_limit: 今日' })],
  [
    'closes the socket after an error message',
    () => {
      FakeSocket.last.say({ type: 'error', message: '今日通话时长已用完' })
      FakeSocket.last.break({ code: 1008, reason: 'call_limit' })
    },
  ],
  [
    'refuses the next ticket',
    async () => {
      replies = [{ code: 54010, msg: '通话已达上限' }, ...replies]
      FakeSocket.last.break()
      await seconds(2)
    },
  ],
])('the call time is used up when the service %s, and another doll can be called', async (_, end) => {
  await talk(1)
  await end()
  expect(call()).toMatchObject({ phase: 'exhausted', remainingSec: 0, elapsedSec: 1 })
  expect(sound.stopByJs).toHaveBeenCalledTimes(1)
  callManager.hangup()
  expect(call().phase).toBe('exhausted')
  replies = [{ code: 0, data: ticket }]
  callManager.start({ ...doll, id: '8' })
  await seconds(0)
  FakeSocket.last.greet()
  await seconds(0)
  expect(call()).toMatchObject({ phase: 'in_call', agent: { id: '8' } })
})

test.each([
  ['the device has no calls', () => sound.isSupportedByJs.mockReturnValueOnce(false), 'home.callUnsupported'],
  ['the service refuses', () => (replies = [{ code: 500, msg: '线路忙' }]), '线路忙'],
  ['there is no ticket', () => (replies = [{ code: 0, data: {} }]), 'call.prepareFailed'],
  [
    'the audio does not initialise',
    () => sound.initializeByJs.mockResolvedValueOnce(false),
    'call.soundFailed',
  ],
  [
    'the microphone does not open',
    () => sound.startByJs.mockRejectedValueOnce(new Error()),
    'call.microphoneFailed',
  ],
])('a call fails when %s', async (_, prepareFailure, errorText) => {
  prepareFailure()
  await dial()
  if (FakeSocket.all.length) FakeSocket.last.greet()
  await seconds(0)
  expect(call()).toMatchObject({ phase: 'ended', errorText })
  // What was opened, even in part, is released.
  expect(sound.stopByJs).toHaveBeenCalledTimes(sound.startByJs.mock.calls.length)
})

test('a running call asks for no login when it reconnects', async () => {
  userStore.setToken('secret')
  await talk(5)
  replies = [{ code: 401 }]
  FakeSocket.last.break()
  await seconds(4)
  expect(openConfirm.value).toBeNull()
})

test('responses after hanging up change nothing', async () => {
  let answer = (_reply: Response) => {}
  prepare.mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
  await dial()
  callManager.hangup()
  await talk()
  answer(new Response(JSON.stringify({ code: 500, msg: '忙' })))
  await seconds(1)
  expect(call()).toMatchObject({ phase: 'in_call', errorText: '' })
  expect(FakeSocket.all).toHaveLength(1)
})

test('while the user records something else, the call is muted both ways', async () => {
  await talk()
  const endSilence = startSilence()
  expect(sound.setMutedByJs).toHaveBeenLastCalledWith(true)
  FakeSocket.last.onmessage({ data: new ArrayBuffer(2) })
  expect(sound.feedPlaybackByJs).not.toHaveBeenCalled()
  callManager.toggleMute()
  endSilence()
  expect(sound.setMutedByJs).toHaveBeenLastCalledWith(true)
  callManager.toggleMute()
  expect(sound.setMutedByJs).toHaveBeenLastCalledWith(false)
})

test.each([
  ['has closed', () => pageStack.pop()],
  ['is covered', () => pageStack.push({ route: 'pages/member/index' } as Page)],
])('when the call page %s, a toast reports the end', async (_, leave) => {
  await talk()
  leave()
  sound.startByJs.mock.lastCall![1]({ message: '麦克风被占用' })
  expect(currentToast.value?.title).toBe('麦克风被占用')
  expect(currentCall.value).toBeUndefined()
})

test('an error message on an open socket reconnects the call', async () => {
  await talk(1)
  FakeSocket.last.say({ type: 'error', message: 'busy' })
  expect(call().phase).toBe('reconnecting')
  await seconds(2)
  FakeSocket.last.greet()
  await seconds(0)
  expect([call().phase, FakeSocket.all.length]).toEqual(['in_call', 2])
})

test('logging out ends the call', async () => {
  userStore.setToken('x')
  await talk()
  userStore.clearAuth()
  expect(sound.stopByJs).toHaveBeenCalledTimes(1)
  expect(callManager.active).toBe(false)
})
