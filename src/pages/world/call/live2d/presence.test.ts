/*
 * Checks which actions the panels list for a given manifest and action map, then plays them on a
 * stub stage under fake timers to follow the chip, the marked action and the panel.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick, reactive, shallowRef } from 'vue'
import type { CallPhase } from '@/features/call/current-call'
import { actionOptionsOf } from './options'
import { createPresence } from './presence'

const live2dManifest = {
  motions: { Idle: ['m/WaveBothHands.motion3.json?v=2'], Tap: [] },
  expressions: ['shy', { File: 'e/sad.exp3.json' }],
}

// In the second row the map names one usable expression and no motion, so the motions still come
// from the manifest while 'shy' and 'sad' disappear.
test.each([
  [undefined, ['WaveBo', 'Tap', 'shy', 'sad']],
  ['{"motions":[{}],"expressions":{" 笑 ":{"name":"smile"},"x":1}}', ['WaveBo', 'Tap', '笑']],
])('with the action map %s the panels list %j', (live2dActionMap, labels) => {
  const options = Object.values(actionOptionsOf({ live2dManifest, live2dActionMap })).flat()
  expect(options.map(({ label }) => label)).toEqual(labels)
})

test('the chip ends 3.5 s after the last action, only an expression stays marked, and a pause closes the panel', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const call = reactive({ phase: 'in_call' as CallPhase, speaking: false })
  const config = shallowRef({ live2dEnabled: 1, live2dModelUrl: 'a.json', live2dManifest })
  const stage = shallowRef({ setSpeaking() {}, playMotion: () => true, playExpression: () => true })
  // The scope gives the watchers and the timer an owner, as a component would.
  const presence = effectScope().run(() => createPresence(call, config, stage))!
  const { motions, expressions } = presence.options

  presence.play(expressions[0])
  vi.advanceTimersByTime(3500)
  expect([presence.chipText, presence.activeAction]).toEqual(['', expressions[0]])
  for (const motion of motions) {
    presence.play(motion)
    // The second motion starts at 2000 ms and is checked at 4000. Had the first one's timer kept
    // running, it would have cleared the mark at 3500.
    vi.advanceTimersByTime(2000)
    expect(presence.activeAction).toBe(motion)
  }
  // 2000 and 1500 ms make up the full 3500 since the last motion.
  vi.advanceTimersByTime(1500)
  expect([presence.chipText, presence.activeAction]).toEqual(['', undefined])

  presence.togglePanel('motions')
  call.phase = 'reconnecting'
  // The watcher that closes the panel runs only with the next flush.
  await nextTick()
  expect(presence.actionPanel).toBeUndefined()
})
