import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { isBackSwipe } from './back-swipe'
import { flatStars, linkPath } from './flat/star-map'
import { useGalaxy } from './galaxy/connection'
import type { GalaxyCallbacks, GalaxyRenderCommand } from './galaxy/contract'
import { layoutGalaxy } from './galaxy/layout'
import { layoutGrowthCard } from './share/card'

afterEach(() => vi.useRealTimers())

test('memories rise along the spiral by date, the undated last', () => {
  const engrams = [{ tag: 'undated' }, { id: 7, date: '2026-03-01 10:00' }, { uuid: 'u', date: '2026-01-01' }]
  const { scene, startStamp, endStamp } = layoutGalaxy(engrams, [])
  expect(scene.memories.map(({ sourceIndex }) => sourceIndex)).toEqual([2, 1, 0])
  expect([startStamp, endStamp]).toEqual([Date.UTC(2026, 0, 1), Date.UTC(2026, 2, 1)])
  const spiral = [
    [0, -3.34, -0.612],
    [2.725, -0.0, 0],
    [0, 3.34, 3.312],
  ]
  scene.memories.forEach(({ position: { x, y, z } }, index) =>
    [x, y, z].forEach((value, axis) => expect(Math.abs(value - spiral[index][axis])).toBeLessThan(0.2)),
  )
  expect(layoutGalaxy(engrams, []).scene).toEqual(scene)
  expect(layoutGalaxy([{}], []).scene.memories[0].position).toEqual({ x: 0, y: 0, z: 0 })
})

test('milestones orbit the memory nearest in time, each further out than the one before', () => {
  const engrams = [
    { id: 1, date: '2026-01-01' },
    { id: 2, date: '2026-01-11' },
  ]
  const dates = ['2026-01-06', '2026-01-07', '2026-01-08', '2026-02-01', '2026-02-01', 'unknown']
  const { milestones } = layoutGalaxy(
    engrams,
    dates.map(date => ({ date })),
  ).scene
  expect(milestones.map(({ parentKey, orbit }) => `${parentKey} ${orbit.toFixed(2)}`)).toEqual([
    'memory:1 0.48',
    'memory:2 0.48',
    'memory:2 0.59',
    'memory:2 0.70',
    'memory:2 0.81',
    'memory:2 0.81',
  ])
  const [alone] = layoutGalaxy([], [{ date: dates[0] }]).scene.milestones
  expect([alone.parentKey, alone.position.y > 2]).toEqual(['', true])
})

test.each([
  [30, 90, 20, true],
  [30, 80, 20, false],
  [46, 200, 0, false],
  [30, 90, 80, false],
])('a swipe from %d by %d and %d goes back: %s', (startX, deltaX, endY, goesBack) => {
  expect(isBackSwipe({ startX, startY: 0, endX: startX + deltaX, endY, viewportWidth: 375 })).toBe(goesBack)
})

test.each([
  ['', 1218],
  ['一行\n\n两行', 1306],
  ['字'.repeat(19), 1262],
])('the card for %j is %d high', (text, height) => {
  const card = { dollName: '月见', date: '', text, stars: [], focusedIndex: -1 }
  expect(layoutGrowthCard(card, (line, { size }) => line.length * size).height).toBe(height)
})

test('the flat map links its stars in their fixed order, and a single star not at all', () => {
  expect(linkPath(flatStars([{}]))).toBe('')
  expect(linkPath(flatStars([{}, {}, { x: 5, y: 5 }]))).toMatch(/^M23,21C28.33,19.17 58,12.67 55,10C.* 5,5$/)
})

async function startSilentGalaxy() {
  vi.useFakeTimers()
  const commands: GalaxyRenderCommand[] = []
  const onUnavailable = vi.fn()
  const options = {
    sceneData: () => ({ memories: [], milestones: [] }),
    onSelect() {},
    onSwipe() {},
    onUnavailable,
  }
  let callbacks!: GalaxyCallbacks
  const galaxy = effectScope().run(() =>
    useGalaxy(options, async () => (_, given) => {
      callbacks = given
      return { onSceneData() {}, onCommand: command => commands.push(command) }
    }),
  )!
  galaxy.send({ type: 'pause' })
  await galaxy.start({} as HTMLElement)
  return { galaxy, commands, callbacks, onUnavailable }
}

test('a renderer that stays silent for 8 s is given up once and for good', async () => {
  const { galaxy, commands, callbacks, onUnavailable } = await startSilentGalaxy()
  vi.advanceTimersByTime(8000)
  callbacks.receiveGalaxyReady()
  callbacks.receiveGalaxyUnavailable({ reason: 'late' })
  expect([galaxy.state, onUnavailable.mock.calls.length]).toEqual(['unavailable', 1])
  expect(commands).toEqual([
    { seq: 1, type: 'pause' },
    { seq: 2, type: 'dispose' },
  ])
})

test('a capture takes only the answer to its own request, and only in time', async () => {
  const { galaxy, commands, callbacks } = await startSilentGalaxy()
  callbacks.receiveGalaxyReady()
  const late = galaxy.requestCapture()
  vi.advanceTimersByTime(8000)
  const next = galaxy.requestCapture()
  for (const command of commands)
    if (command.type === 'capture')
      callbacks.receiveGalaxyCapture({ ...command.payload, dataURL: `picture ${command.seq}` })
  expect(await Promise.all([late, next])).toEqual([undefined, 'picture 3'])
})
