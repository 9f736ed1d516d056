/*
 * Tests the chat client against a fake WebSocket and fake timers, so handshakes, timeouts and
 * backoff run without a network or real waiting. A test connects a client, plays the service
 * through `FakeSocket.last`, advances the clock, and compares the frames sent or the callbacks
 * logged. The log is often emptied after the handshake, so that only the events under test remain.
 * Delays in the tests are the client's defaults, so changing a default there means changing the
 * numbers here.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AppChatClient, type ChatClientOptions } from './app-chat-client'
import { FakeSocket } from './fake-socket'

/** A client that logs every callback, as "onStt 你好". */
function clientWithLog(options: Partial<ChatClientOptions> = {}) {
  // An object argument logs the bare name, a primitive is appended. `options` is spread last, so a
  // callback passed by a test replaces the logging one and no longer appears in the log.
  const log: string[] = []
  const names = ['onHello', 'onStt', 'onLlm', 'onLive2d', 'onTtsStart', 'onTtsSentence', 'onTtsStop'].concat(
    ['onAudioFrame', 'onRisk', 'onError', 'onClose', 'onReconnect', 'onReconnectFailed', 'onSendFail'],
    ['onMessage', 'onStateChange'],
  )
  const listeners = Object.fromEntries(
    names.map(name => [
      name,
      (first?: string | number | boolean | object) =>
        log.push(typeof first === 'object' ? name : `${name} ${first ?? ''}`.trim()),
    ]),
  )
  const client = new AppChatClient({ url: () => 'ws://doll', ...listeners, ...options })
  return { client, log }
}
const detect = (text: string) => ({ type: 'listen', state: 'detect', source: 'text', text })

// The stub must be in place before `connect()`, which looks up the global `WebSocket`. Emptying
// `all` lets socket counts start from zero.
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  FakeSocket.all = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('texts are queued until the hello and sent in order; commands are not queued', () => {
  const { client } = clientWithLog()
  client.connect()
  // The first text is trimmed and queued, the blank one dropped, and the listen command ignored
  // because the client is not ready.
  client.sendText(' 早 ')
  client.sendText('  ')
  client.startListen()
  FakeSocket.last.open()
  // An open socket is not enough: this text also waits, so only the hello has been sent so far.
  client.sendText('吃了吗')
  expect(FakeSocket.last.sent).toEqual([
    { type: 'hello', version: 1, transport: 'websocket', audio_params: { format: 'mp3' } },
  ])
  FakeSocket.last.say({ type: 'hello', sessionId: 's1' })
  client.startListen('realtime')
  client.sendAudioFrame(new ArrayBuffer(4))
  expect(client.sessionId).toBe('s1')
  expect(FakeSocket.last.sent.slice(1)).toEqual([
    detect('早'),
    detect('吃了吗'),
    { type: 'listen', state: 'start', mode: 'realtime' },
    new ArrayBuffer(4),
  ])
})

// Each row gives a message and the exact callbacks in order; `onMessage` comes after the specific
// one. In the row with `text: 5` the number is not nullish, so it wins over `content` and is then
// rejected as no string. An unknown speech state skips the speech callbacks but still reaches
// `onMessage`.
test.each<[string, unknown, string[]]>([
  ['a transcript', { type: 'stt', text: '你好' }, ['onStt 你好', 'onMessage']],
  [
    'a start with text',
    { type: 'tts', state: 'start', text: '嗯' },
    ['onTtsStart', 'onTtsSentence 嗯', 'onMessage'],
  ],
  [
    'a stop with text',
    { type: 'tts', state: 'stop', sentence: '完' },
    ['onTtsSentence 完', 'onTtsStop', 'onMessage'],
  ],
  [
    'text under another name',
    { type: 'tts', state: 'sentence_end', content: '好' },
    ['onTtsSentence 好', 'onMessage'],
  ],
  ['a text that is not a string', { type: 'tts', state: 'sentence', text: 5, content: '好' }, ['onMessage']],
  ['an unknown state', { type: 'tts', state: 'warm_up', text: '好' }, ['onMessage']],
  ['a withdrawn reply', { type: 'risk', scope: 'agent', action: 'superseded' }, ['onRisk', 'onMessage']],
  ['a message for the page', { type: 'trial', remaining: 3 }, ['onMessage']],
  ['a pong', { type: 'pong' }, []],
  ['text that is no message', 'null', []],
  ['text that is no JSON', '{', []],
  ['sound', new ArrayBuffer(3), ['onAudioFrame']],
])('%s', (_, message, events) => {
  const { client, log } = clientWithLog()
  client.connect()
  FakeSocket.last.greet()
  log.length = 0
  if (message instanceof ArrayBuffer) FakeSocket.last.onmessage({ data: message })
  else FakeSocket.last.say(message)
  expect(log).toEqual(events)
})

test('reconnects with backoff, gives up after five attempts, and resets after a hello', () => {
  const { client, log } = clientWithLog()
  client.connect()
  FakeSocket.last.greet()
  FakeSocket.last.break()
  // The delay is 1200 ms doubled per attempt. Stopping 1 ms short proves that no socket opens
  // early. The fifth would be 19,200 ms but is capped at 15,000, which is the wait after this
  // loop.
  for (const delay of [1200, 2400, 4800, 9600]) {
    const before = FakeSocket.all.length
    vi.advanceTimersByTime(delay - 1)
    expect(FakeSocket.all).toHaveLength(before)
    vi.advanceTimersByTime(1)
    expect(FakeSocket.all).toHaveLength(before + 1)
    FakeSocket.last.break()
  }
  vi.advanceTimersByTime(15_000)
  // The hello sets the attempt count back to 0, so the next break is reported as attempt 1 instead
  // of ending the reconnects.
  FakeSocket.last.greet()
  FakeSocket.last.break()
  expect(log.filter(entry => entry.startsWith('onReconnect')).at(-1)).toBe('onReconnect 1')

  for (const delay of [1200, 2400, 4800, 9600, 15_000]) {
    vi.advanceTimersByTime(delay)
    FakeSocket.last.break()
  }
  // The fifth reconnect has been used up, so this close ends in failure. `revive()` still works,
  // since giving up does not set the client to stopped.
  expect(log.slice(-3)).toEqual(['onClose', 'onStateChange closed', 'onReconnectFailed'])
  expect(vi.getTimerCount()).toBe(0)
  expect(client.revive()).toBe(true)
  expect(client.state).toBe('connecting')
})

test('stays closed after stopReconnect until connect is called', () => {
  // `onClose` runs before the client decides whether to reconnect, so stopping inside it takes
  // effect for this very close.
  const { client, log } = clientWithLog({ onClose: () => client.stopReconnect() })
  client.connect()
  FakeSocket.last.greet()
  FakeSocket.last.break({ code: 1008, reason: 'QUOTA_LIMIT' })
  expect(log.at(-1)).toBe('onStateChange closed')
  expect(client.revive()).toBe(false)
  client.connect()
  FakeSocket.last.greet()
  expect(client.isReady).toBe(true)
})

// The hello limit starts when the socket opens, which here is at time 0. A `connectTimeout` of 0
// falls back to the default 10,000 ms rather than expiring at once.
test.each([
  ['SOCKET_OPEN_TIMEOUT', 10_000, () => {}],
  ['HELLO_TIMEOUT', 12_000, () => FakeSocket.last.open()],
])('%s: a timeout counts as a closed socket', (code, limit, before) => {
  const closes: unknown[] = []
  const { client, log } = clientWithLog({ connectTimeout: 0, onClose: event => closes.push(event) })
  client.connect()
  before()
  vi.advanceTimersByTime(limit - 1)
  expect(client.state).toBe('connecting')
  vi.advanceTimersByTime(1)
  // `onClose` gets the timeout error in place of a close event. It is missing from the log below
  // because this test's own callback replaced the logging one.
  expect(closes).toMatchObject([{ code }])
  expect(log.slice(-4)).toEqual([
    'onStateChange error',
    'onError',
    'onStateChange connecting',
    'onReconnect 1',
  ])
  // Still the latest socket, as the reconnect waits 1200 ms. Its late events must be ignored, or
  // one loss would be counted twice.
  const abandoned = FakeSocket.last
  expect(abandoned.closedWith[0]).toBe(4000)
  abandoned.onerror({})
  abandoned.break()
  expect(closes).toHaveLength(1)
})

test('a socket that misses the heartbeat is replaced at once, without an error', () => {
  const { client, log } = clientWithLog()
  client.connect()
  const first = FakeSocket.last
  first.greet()
  vi.advanceTimersByTime(45_000)
  expect(first.sent.at(-1)).toEqual({ type: 'ping' })
  // The watchdog would fire at 55,000 ms. A frame at 54,999 cancels it, even though it is sound
  // and not a pong.
  vi.advanceTimersByTime(9_999)
  first.onmessage({ data: new ArrayBuffer(1) })
  vi.advanceTimersByTime(20_000)
  expect(FakeSocket.all).toHaveLength(1)

  log.length = 0
  // Pings at 74,999 ms, before the next heartbeat at 90,000, so the watchdog expires exactly
  // 10,000 ms later.
  client.revive()
  vi.advanceTimersByTime(10_000)
  expect(FakeSocket.all).toHaveLength(2)
  expect(first.closedWith).toEqual([4000, 'heartbeat_timeout'])
  expect(log).toEqual(['onStateChange connecting'])

  FakeSocket.last.greet()
  // State 2 is closing: the ping cannot be written, so the socket is replaced without waiting for
  // the watchdog.
  FakeSocket.last.readyState = 2
  client.revive()
  expect(FakeSocket.all).toHaveLength(3)
})

test('a failed send is reported; later texts wait for the next socket', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { client, log } = clientWithLog()
  client.connect()
  FakeSocket.last.greet()
  FakeSocket.last.readyState = 2
  log.length = 0
  client.sendText('在吗')
  // The failed text is handed to `onSendFail` and not queued again. The state is now "error", so
  // the next text goes to the queue and is sent after the following hello.
  expect(log).toEqual(['onStateChange error', 'onError', 'onSendFail'])
  expect(client.lastError).toMatchObject({ code: 'SEND_FAILED', type: 'listen' })
  client.sendText('喂')
  client.revive()
  FakeSocket.last.greet()
  expect(FakeSocket.last.sent.at(-1)).toEqual(detect('喂'))
})

test('close stops callbacks, the queue and all timers', () => {
  const { client, log } = clientWithLog()
  client.connect()
  client.sendText('还没说')
  FakeSocket.last.open()
  client.close()
  expect(log.at(-1)).toBe('onStateChange closed')
  const eventCount = log.length
  // The client has let go of this socket, so neither a late hello nor a close may reach the
  // callbacks.
  FakeSocket.last.say({ type: 'hello' })
  FakeSocket.last.break()
  expect(log).toHaveLength(eventCount)
  expect(vi.getTimerCount()).toBe(0)
  expect(client.revive()).toBe(false)
  client.connect()
  FakeSocket.last.greet()
  // Only the hello: the text queued before `close()` is gone.
  expect(FakeSocket.last.sent).toHaveLength(1)
})

// An answer leads to a normal close with its state change. After 10,000 ms of silence the socket
// is discarded and the log stays empty.
test.each([
  ['answers', () => FakeSocket.last.say({ type: 'pong' }), ['onStateChange closed']],
  ['is dead', () => vi.advanceTimersByTime(10_000), []],
])('closeOnAnswer: a socket that %s', (_, happen, events) => {
  const { client, log } = clientWithLog()
  client.connect()
  FakeSocket.last.greet()
  log.length = 0
  const close = vi.spyOn(FakeSocket.last, 'close')
  client.closeOnAnswer()
  // The ping goes out first; closing must wait for the answer or the watchdog.
  expect(close).not.toHaveBeenCalled()
  happen()
  expect(close).toHaveBeenCalledOnce()
  expect(log).toEqual(events)
  expect(vi.getTimerCount()).toBe(0)
})
