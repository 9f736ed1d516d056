import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentToast, hideToast } from '@/shell/toast'
import type { Chat } from '../chat'
import { createMessageList } from './message-list'
import { createPlayback } from './playback'

const { players } = vi.hoisted(() => ({ players: [] as any[] }))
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
    destroy() {
      this.state = 'gone'
    }
  },
}))

/** Every clip that was touched, as "a plays, b loaded". */
const state = () => players.map(({ src, state }) => `${src} ${state}`).join(', ')
const finish = (event = 'ended') => players.findLast(({ state }) => state === 'plays').listeners[event]()

let scope = effectScope()
let list: Chat['list']
let playback: Chat['playback']
const resolveHistoryAudioList = vi.fn(async (_record: unknown): Promise<string[]> => [])
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  players.length = 0
  scope = effectScope()
  scope.run(() => {
    list = createMessageList()
    const others = { history: { resolveHistoryAudioList }, preferences: {}, voiceInput: {} }
    playback = createPlayback({ list, ...others } as unknown as Chat)
  })
})
afterEach(() => {
  scope.stop()
  hideToast()
})
const answer = (...clips: string[]) => list.pushMessage({ role: 'assistant', type: 'voice', text: '', clips })

test('clips are heard in their order, each loaded before its turn; a broken one is skipped', () => {
  const [first, second] = [answer(), answer()]
  for (const url of ['a', 'b']) playback.enqueueAutoPlay(first, url)
  playback.enqueueAutoPlay(second, 'c')
  expect(state()).toBe('a plays, b loaded')
  finish()
  expect(state()).toBe('a gone, b plays, c loaded')
  expect(first.isPlaying).toBe(true)
  finish('error')
  expect(state()).toBe('a gone, b gone, c plays')
  expect([first.isPlaying, second.isPlaying]).toEqual([false, true])
  finish()
  expect([second.isPlaying, currentToast.value]).toEqual([false, null])
})

test('what was taken out of the conversation is not heard', () => {
  const [first, gone] = [answer(), answer()]
  playback.enqueueAutoPlay(first, 'a')
  playback.enqueueAutoPlay(gone, 'b')
  list.removeMessage(gone)
  finish()
  expect(state()).not.toContain('plays')
})

test('a tap stops an answer for good, also what still arrives of it; another tap begins anew', async () => {
  const record = answer('a')
  playback.enqueueAutoPlay(record, 'a')
  await playback.togglePlay(record)
  playback.enqueueAutoPlay(record, 'b')
  expect(state()).toBe('a gone')
  record.clips = ['a', 'b']
  await playback.togglePlay(record)
  playback.enqueueAutoPlay(record, 'c')
  finish()
  expect(state()).toBe('a gone, a gone, b plays, c loaded')
})

test('of two taps the later one counts, and a tap that brings no sound says so', async () => {
  const [slow, quick, silent] = [answer(), answer('quick'), answer()]
  let arrive!: (clips: string[]) => void
  resolveHistoryAudioList.mockReturnValueOnce(new Promise(resolve => (arrive = resolve)))
  const waiting = playback.togglePlay(slow)
  await playback.togglePlay(quick)
  arrive(['slow'])
  await waiting
  expect(state()).toBe('quick plays')

  resolveHistoryAudioList.mockResolvedValueOnce(['twice']).mockResolvedValueOnce(['twice'])
  await Promise.all([playback.togglePlay(slow), playback.togglePlay(slow)])
  expect(state()).toBe('quick gone, twice plays')
  finish('error')
  expect(currentToast.value).not.toBeNull()
  hideToast()
  await playback.togglePlay(silent)
  expect(currentToast.value).not.toBeNull()
})
