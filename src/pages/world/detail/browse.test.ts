/*
 * Checks how browsing loads, keeps and drops dolls, and also the drag rule, the stored list and
 * the share text. The browsing tests go through `openList`, whose replies come from fake timers. A
 * test advances the time itself, and so decides whether a reply arrives before, during or after a
 * swipe.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { readBrowseContext } from '@/features/world/browse-context'
import { writeStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { createBrowse, isBrowseSwipe } from './browse'
import { prepareDetail, shareSummary } from './doll-detail'

vi.mock('@/shell/toast')
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Ten dolls, opened at the third. A doll answers after its `delays` entry, and fails while it is in `failing`. */
async function openList(delays: Record<string, number> = {}, failing = new Set<string>()) {
  const requested: string[] = []
  const entries = [...'0123456789'].map(agentId => ({ agentId, userId: '' }))
  const browse = effectScope().run(() =>
    createBrowse(entries, 2, async ({ agentId }) => {
      requested.push(agentId)
      await new Promise(resolve => setTimeout(resolve, delays[agentId] ?? 0))
      if (failing.has(agentId)) throw new Error('refused')
      return prepareDetail(agentId, {})
    }),
  )!
  // Not awaited, because the reply hangs on a fake timer. The ten milliseconds cover doll 2 and
  // then its undelayed neighbours.
  void browse.first.load()
  await vi.advanceTimersByTimeAsync(10)
  async function swipe(step: 1 | -1, isStillWanted?: () => boolean) {
    void browse.switchBy(step, isStillWanted)
    // Outlasts the 250 ms slide, so a swipe to a loaded doll is complete on return.
    await vi.advanceTimersByTimeAsync(300)
  }
  const held = () =>
    browse.stages
      .map(({ doll }) => doll.agentId)
      .sort()
      .join('')
  return { browse, requested, swipe, held }
}

test('holds one doll back and two ahead, and drops one that arrives too late', async () => {
  const { requested, swipe, held } = await openList({ 1: 2000 })
  expect(requested.join('')).toBe('2134')
  await swipe(1)
  await swipe(1)
  await vi.runAllTimersAsync()
  // Doll 1 answers after 2000 ms, when the page is on doll 4 and keeps 3 to 6, so it is not
  // stored.
  expect(held()).toBe('3456')
  await swipe(-1)
  // Going back to doll 3 drops 6 and requests 2 again, which was dropped on the way to 4.
  expect([held(), requested.join('')]).toEqual(['2345', '2134562'])
})

test.each([
  [true, '3'],
  [false, '2'],
])('a swipe waits for a slow doll, and one still wanted (%s) ends on %s', async (isWanted, agentId) => {
  const { browse, requested, swipe } = await openList({ 3: 2000 })
  await swipe(1, () => isWanted)
  // Ignored, since the first swipe is still waiting for doll 3.
  await swipe(-1)
  expect([browse.current!.agentId, browse.canSwipe]).toEqual(['2', false])
  await vi.runAllTimersAsync()
  expect([browse.current!.agentId, browse.canSwipe]).toEqual([agentId, true])
  expect(requested.filter(id => id === '3')).toHaveLength(1)
})

test('stays on the doll when its neighbour fails, and tries again at the next swipe', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const failing = new Set(['3'])
  const { browse, swipe } = await openList({}, failing)
  // A failed preload only warns in the console.
  expect(showToast).not.toHaveBeenCalled()
  await swipe(1)
  expect(browse.current!.agentId).toBe('2')
  expect(showToast).toHaveBeenCalledOnce()
  failing.clear()
  await swipe(1)
  expect(browse.current!.agentId).toBe('3')
})

// The vertical part must reach 72 and exceed 1.15 times the horizontal part: 72 beats 69, but 100
// does not beat 103.5.
test.each([
  [0, -71, false],
  [60, -72, true],
  [90, 100, false],
])('a drag of %d, %d changes the doll: %s', (deltaX, deltaY, expected) => {
  expect(isBrowseSwipe({ deltaX, deltaY })).toBe(expected)
})

// Ids become strings, entries without an id are left out, and the first of two equal ids wins.
test.each([
  ['broken', []],
  [
    [{ agentId: 7, userId: 1 }, null, { agentId: '' }, { agentId: '7' }, { agentId: '8' }],
    [
      ['7', '1'],
      ['8', ''],
    ],
  ],
])('reads the stored list %j', (stored, expected) => {
  writeStorage('worldDetailBrowseContext', stored)
  expect(readBrowseContext().map(Object.values)).toEqual(expected)
})

// The limit counts characters: a moon takes two UTF-16 units, yet 46 of them fit.
test.each([
  [' \\u4f60\\u597D\n\n 呀 ', '你好 呀'],
  ['字'.repeat(46), '字'.repeat(46)],
  ['🌙'.repeat(47), `${'🌙'.repeat(46)}…`],
])('summarises %j for sharing', (intro, summary) => {
  expect(shareSummary(intro)).toBe(summary)
})
