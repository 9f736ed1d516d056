// @vitest-environment happy-dom
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { FakeUpload } from '@/api/fake-upload'
import { startSilence, voiceEnded, voiceStarted } from '@/platform/audio-focus'
import { pickFiles } from '@/platform/files'
import { readStorage, writeStorage } from '@/platform/storage'
import { currentToast } from '@/shell/toast'
import { loadTexts } from '@/texts'
import { currentCall, type Call } from '@/features/call/current-call'
import { createBackgroundMusic } from './background-music'

let isHeard = false
let volume = 0
vi.mock('@/platform/files', () => ({ pickFiles: vi.fn() }))
let fail = (_: Error) => {}
let seconds = 60
vi.mock('@/platform/audio-player', () => ({
  readDuration: async () => seconds,
  AudioPlayer: class {
    on(event: string, listener: typeof fail) {
      if (event === 'error') fail = listener
      return this
    }
    setLoop() {}
    setVolume = (value: number) => (volume = value)
    play = () => (isHeard = true)
    pause = () => (isHeard = false)
    destroy = this.pause
  },
}))

const key = 'chatBackgroundMusic:current:1'
const voice = {}
let endSilence = () => {}
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)
let scope: EffectScope
let reply: object

async function open(record: unknown) {
  writeStorage(key, record)
  scope = effectScope()
  const music = scope.run(() => createBackgroundMusic('1'))!
  void music.load()
  await wait(0)
  return music
}

beforeAll(() => loadTexts('en-US'))
beforeEach(() => {
  vi.useFakeTimers()
  seconds = 60
  vi.spyOn(console, 'warn').mockImplementation(() => {}) // there is no page
  reply = { code: 0, data: 'http://x/song' }
  vi.stubGlobal('XMLHttpRequest', FakeUpload)
  vi.stubGlobal('fetch', async () => Response.json(reply))
})
afterEach(() => scope.stop())

const setHidden = (hidden: boolean) => {
  Object.defineProperty(document, 'visibilityState', {
    value: hidden ? 'hidden' : 'visible',
    configurable: true,
  })
  document.dispatchEvent(new Event('visibilitychange'))
}

test.each<[string, (on: boolean) => void]>([
  ['a voice is played', on => (on ? voiceStarted : voiceEnded)(voice)],
  ['the user records', on => (on ? (endSilence = startSilence()) : endSilence())],
  ['a call is active', on => (currentCall.value = { phase: on ? 'in_call' : 'ended' } as Call)],
  ['the app is in the background', setHidden],
])('music pauses while %s', async (_, set) => {
  const record = { objectPath: 'a.mp3', volume: 150, enabled: true }
  await open(record)
  expect([isHeard, volume]).toEqual([true, 1])
  set(true)
  await wait(0)
  expect(isHeard).toBe(false)
  scope.stop()
  await open(record)
  expect(isHeard).toBe(false)
  set(false)
  await wait(1000)
  expect(isHeard).toBe(true)
  scope.stop()
  expect(isHeard).toBe(false)
})

test('disabled music does not play', async () => {
  const music = await open({ objectPath: 'a.mp3', volume: 'loud' })
  expect([isHeard, volume, music.record.name]).toEqual([false, 0.62, 'My background music'])
  music.toggleBackgroundMusic()
  await wait(0)
  expect(isHeard).toBe(true)
})

test('music that could not play stays on, and starts when it can', async () => {
  reply = { code: 500 }
  const music = await open({ objectPath: 'a.mp3', enabled: true })
  reply = { code: 0, data: 'http://x/song' }
  const toggleTwice = async () => {
    for (const isOn of [false, true]) {
      music.toggleBackgroundMusic()
      await wait(0)
      expect(readStorage(key)).toMatchObject({ enabled: isOn })
    }
  }
  await toggleTwice()
  expect(isHeard).toBe(true)

  isHeard = false
  fail(new DOMException('', 'NotAllowedError'))
  await wait(0)
  expect([isHeard, music.record.enabled]).toEqual([false, true])
  document.body.click()
  await wait(0)
  expect(isHeard).toBe(true)

  fail(new Error('the URL has expired'))
  expect([isHeard, music.record.enabled]).toEqual([false, true])
  await toggleTwice()
  expect(isHeard).toBe(true)
})

test('an unreadable file does not replace the working one', async () => {
  const music = await open({ objectPath: 'a.mp3', enabled: true })
  seconds = NaN
  vi.mocked(pickFiles).mockResolvedValue([new File([], 'b.mp3')])
  await music.chooseAndUploadBackgroundMusic()
  expect([currentToast.value?.title, music.record.objectPath, isHeard]).toEqual([
    'Invalid audio',
    'a.mp3',
    true,
  ])
})

test.each([
  ['song.flac', 9, 'Only MP3 / M4A / WAV music files work here'],
  ['SONG.AAC', 30 * 1024 * 1024 + 1, 'Music files can be up to 30 MB'],
  ['SONG.AAC', 30 * 1024 * 1024, 'not today'],
])('%s of %i bytes: %s', async (name, size, toast) => {
  reply = { code: 1, msg: 'not today' }
  const music = await open({})
  const file = new File(['x'], name)
  Object.defineProperty(file, 'size', { value: size })
  vi.mocked(pickFiles).mockResolvedValue([file])
  music.toggleBackgroundMusic() // without a track this opens the picker
  await wait(0)
  expect([currentToast.value?.title, music.uploaded, music.record.enabled]).toEqual([toast, undefined, false])
})
