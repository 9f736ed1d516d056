import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { currentToast, hideToast } from '@/shell/toast'
import { useHoldToTalk, type HoldToTalkState } from './hold-to-talk'

const microphone = vi.hoisted(() => ({ open: 0 }))
vi.mock('@/texts', () => ({ t: (key: string) => key }))
vi.mock('@/utils/app/permissions', () => ({ ensurePermission: async () => true }))
vi.mock('@/platform/vibration', () => ({ vibrateShort() {} }))
vi.mock('@/platform/recorder', () => ({
  prepareRecording() {},
  Recording: class {
    constructor() {
      microphone.open++
    }
    cancel = () => void microphone.open--
    stop = () => this.cancel() ?? (async () => new Blob(['sound']))
  },
}))

let scope = effectScope()
let talk: HoldToTalkState
let recorded: number[]
beforeEach(() => {
  vi.useFakeTimers()
  recorded = []
  scope = effectScope()
  talk = scope.run(() =>
    useHoldToTalk({
      minMs: 1000,
      maxMs: 60_000,
      texts: { tooShort: 'short', noMicrophone: 'microphone' },
      onRecorded: (_, seconds) => void recorded.push(seconds),
    }),
  )!
})
afterEach(() => {
  expect([microphone.open, talk.isRecording]).toEqual([0, false])
  hideToast()
})

test.each([
  ['sends', 2400, 620, [2], undefined],
  ['is too short', 999, 700, [], 'short'],
  ['is cancelled by sliding up', 2400, 619, [], undefined],
  ['ends at the limit, once', 70_000, 700, [60], undefined],
])('a press %s', async (_, ms, y, sent, toast) => {
  await talk.start(700)
  await vi.advanceTimersByTimeAsync(ms)
  talk.move(y)
  await talk.release()
  expect([recorded, currentToast.value?.title]).toEqual([sent, toast])
})

test.each([
  ['releasing', () => talk.release()],
  ['leaving the page', () => scope.stop()],
])('%s before the recorder has started leaves the microphone closed', async (_, end) => {
  await Promise.all([talk.start(700), end()])
  expect(recorded).toEqual([])
})
