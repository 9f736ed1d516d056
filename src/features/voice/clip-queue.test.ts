import { effectScope, nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentCall, type Call } from '@/features/call/current-call'
import { startSilence, takeFocus } from '@/platform/audio-focus'
import { currentToast, hideToast } from '@/shell/toast'
import { useClipQueue } from './clip-queue'

const isOnScreen = ref(true)
vi.mock('@/shell/pages', () => ({ useOnScreen: () => () => isOnScreen.value }))

type FakePlayer = { src: string; state: string; listeners: Record<string, () => void> }
const players = vi.hoisted((): FakePlayer[] => [])
vi.mock('@/platform/audio-player', () => ({
  AudioPlayer: class {
    state = 'loaded'
    readonly listeners: Record<string, () => void> = {}
    constructor(readonly src: string) {
      players.push(this)
    }
    on(event: string, listener: () => void) {
      this.listeners[event] = listener
      return this
    }
    play() {
      this.state = 'plays'
    }
    pause() {
      this.state = 'paused'
    }
    destroy() {
      this.state = 'gone'
    }
  },
}))

/** The state of every player, as "a plays, b loaded". */
const state = () => players.map(({ src, state }) => `${src} ${state}`).join(', ')
const finish = (event = 'ended') => players.findLast(({ state }) => state === 'plays')!.listeners[event]()

let scope = effectScope()
type Message = { clips: string[]; removed?: boolean }
let queue: ReturnType<typeof useClipQueue<Message>>
const createQueue = () =>
  scope.run(() => useClipQueue<Message>({ urlsOf, exists: message => !message.removed }))!
const urlsOf = vi.fn(async (message: Message) => message.clips)
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  players.length = 0
  scope = effectScope()
  queue = createQueue()
})
afterEach(() => {
  scope.stop()
  hideToast()
  currentCall.value = undefined
  isOnScreen.value = true
  vi.useRealTimers()
})
const answer = (...clips: string[]): Message => ({ clips })

test('clips play in order, each preloaded; a broken one is skipped', () => {
  const [first, second] = [answer(), answer()]
  for (const url of ['a', 'b']) queue.autoPlay(first, url)
  queue.autoPlay(second, 'c')
  expect(state()).toBe('a plays, b loaded')
  finish()
  expect(state()).toBe('a gone, b plays, c loaded')
  expect(queue.playing.value).toBe(first)
  finish('error')
  expect(state()).toBe('a gone, b gone, c plays')
  expect(queue.playing.value).toBe(second)
  finish()
  expect([queue.playing.value, currentToast.value]).toEqual([undefined, null])
})

test('clips of a removed message are dropped', () => {
  const [first, gone] = [answer(), answer()]
  queue.autoPlay(first, 'a')
  queue.autoPlay(gone, 'b')
  gone.removed = true
  finish()
  expect(state()).not.toContain('plays')
})

test('a tap stops a reply and its later clips; another tap restarts it', async () => {
  const record = answer('a')
  queue.autoPlay(record, 'a')
  await queue.toggle(record)
  queue.autoPlay(record, 'b')
  expect(state()).toBe('a gone')
  record.clips = ['a', 'b']
  await queue.toggle(record)
  queue.autoPlay(record, 'c')
  finish()
  expect(state()).toBe('a gone, a gone, b plays, c loaded')
})

test('the later of two taps wins, and a tap that plays nothing shows a toast', async () => {
  const [slow, quick, silent] = [answer(), answer('quick'), answer()]
  let arrive!: (clips: string[]) => void
  urlsOf.mockReturnValueOnce(new Promise(resolve => (arrive = resolve)))
  const waiting = queue.toggle(slow)
  await queue.toggle(quick)
  arrive(['slow'])
  await waiting
  expect(state()).toBe('quick plays')

  urlsOf.mockResolvedValueOnce(['twice']).mockResolvedValueOnce(['twice'])
  await Promise.all([queue.toggle(slow), queue.toggle(slow)])
  expect(state()).toBe('quick gone, twice plays')
  finish('error')
  expect(currentToast.value).not.toBeNull()
  hideToast()
  await queue.toggle(silent)
  expect(currentToast.value).not.toBeNull()
})

test('of two queues, the one that was tapped last speaks, even if its clip arrives first', async () => {
  const other = createQueue()
  queue.autoPlay(answer(), 'reply')
  let arrive!: (clips: string[]) => void
  urlsOf.mockReturnValueOnce(new Promise(resolve => (arrive = resolve)))
  const waiting = queue.toggle(answer())
  await other.toggle(answer('preview'))
  arrive(['slow'])
  await waiting
  expect([state(), queue.playing.value]).toEqual(['reply gone, preview plays', undefined])
})

test('a recording ends every voice, and none starts until it is over, nor by itself during a call', async () => {
  const reply = answer()
  queue.autoPlay(reply, 'a')
  const endSilence = startSilence()
  queue.autoPlay(reply, 'b')
  await queue.toggle(answer('tapped'))
  expect([state(), queue.playing.value]).toEqual(['a gone', undefined])
  endSilence()
  currentCall.value = { phase: 'calling' } as Call
  queue.autoPlay(reply, 'c')
  currentCall.value = undefined
  queue.autoPlay(reply, 'd')
  queue.autoPlay(answer(), 'next')
  expect(state()).toBe('a gone, next plays')
})

async function show(isShown: boolean) {
  isOnScreen.value = isShown
  await nextTick()
}

test('a reply waits while its page is covered, and goes on with what has arrived meanwhile', async () => {
  const reply = answer()
  queue.autoPlay(reply, 'a')
  await show(false)
  expect(state()).toBe('a paused')
  players[0].listeners.ended() // just before the page was covered
  queue.autoPlay(reply, 'b')
  queue.autoPlay(reply, 'c')
  expect(state()).toBe('a gone, b loaded, c loaded')
  await show(true)
  expect(state()).toBe('a gone, b plays, c loaded')
})

test.each<[string, () => void]>([
  ['another voice', () => takeFocus({ isOnScreen: () => true, stop() {} })],
  ['a recording', () => startSilence()()],
  ['a call', () => void (currentCall.value = { phase: 'calling' } as Call)],
  ['an absence of more than a minute', () => void vi.advanceTimersByTime(61_000)],
])('%s ends a reply that waits', async (_, interrupt) => {
  vi.useFakeTimers()
  const reply = answer()
  queue.autoPlay(reply, 'a')
  await show(false)
  queue.autoPlay(reply, 'b')
  interrupt()
  await nextTick()
  currentCall.value = undefined
  await show(true)
  queue.autoPlay(reply, 'c')
  expect(state()).toBe('a gone, b gone')
})
