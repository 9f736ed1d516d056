import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UsageQuotaReply, UsageSessionReport } from '@/api/modules/usage'
import type { Call } from '@/features/call/current-call'
import './usage-timer' // compiled here, outside the first test's time limit

const storage = new Map<string, string>()
let quota: UsageQuotaReply
let reports: UsageSessionReport[]
/** Requests and events in the order in which they happened. */
let trace: string[]
let isOffline: boolean

const total = (scene?: string) =>
  reports.filter(report => !scene || report.scene === scene).reduce((sum, { duration }) => sum + duration, 0)
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
/** Time passes while the page's timers stand still. */
const suspend = (count: number) => vi.setSystemTime(Date.now() + count * 1000)

/** Starts the app anew; only the storage survives. */
async function launch() {
  const now = Date.now()
  vi.clearAllTimers() // also rewinds the clock
  vi.setSystemTime(now)
  vi.resetModules()
  const { api } = await import('@/api')
  const { emitAppEvent, onAppEvent } = await import('@/shell/events')
  const { userStore } = await import('@/store/user')
  const { currentCall } = await import('@/features/call/current-call')
  const { getUsageSnapshot } = await import('./state')
  const timer = await import('./usage-timer')

  vi.spyOn(api.usage, 'reportSession').mockImplementation(async report => {
    trace.push(report.endReason)
    await new Promise(resolve => setTimeout(resolve, 10))
    if (isOffline) throw new Error('offline')
    reports.push(report)
    return { code: 0, msg: '', data: undefined }
  })
  vi.spyOn(api.usage, 'getQuota').mockImplementation(async () => {
    trace.push('quota')
    if (isOffline) throw new Error('offline')
    return { code: 0, msg: '', data: { ...quota, usedSeconds: (quota.usedSeconds ?? 0) + total() } }
  })
  for (const event of ['USAGE_REMIND', 'USAGE_MINOR_LIMIT', 'USAGE_QUOTA_CHANGE'] as const)
    onAppEvent(event, () => trace.push(event))

  userStore.setToken('token')
  timer.startUsageTimer()
  await seconds(0)
  return {
    ...timer,
    userStore,
    emit: emitAppEvent,
    usage: getUsageSnapshot,
    setCalling: (active: boolean) =>
      (currentCall.value = active ? ({ phase: 'in_call' } as Call) : undefined),
  }
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 9) })
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  })
  storage.clear()
  quota = {}
  reports = []
  trace = []
  isOffline = false
})
afterEach(() => vi.useRealTimers())

const minorWith = (secondsLeft: number) => ({
  minor: true,
  dailyLimitMinutes: 60,
  usedSeconds: 3600 - secondsLeft,
})

test('use is reported every five minutes, and sleep counts as one minute', async () => {
  const { usage } = await launch()
  await seconds(301)
  expect(reports).toEqual([
    {
      startAt: new Date(2026, 0, 5, 9).toISOString(),
      endAt: new Date(2026, 0, 5, 9, 5).toISOString(),
      duration: 300,
      scene: 'chat',
      endReason: 'periodic',
    },
  ])
  suspend(600)
  await seconds(1)
  expect(usage().usedSeconds).toBe(361)
})

test.each([
  [300, 400],
  [301, 0],
])(
  '%i s in the background are not use, and leave %i s of continuous use',
  async (away, continuousSeconds) => {
    const { emit, usage } = await launch()
    await seconds(100)
    emit('app:hide')
    await seconds(away)
    emit('app:show')
    await seconds(0)
    expect(usage()).toMatchObject({ usedSeconds: 100, continuousSeconds })
  },
)

test.each([
  ['run', seconds, 900, 900],
  ['stand still', suspend, 8 * 3600, 60],
])('a call in the background counts once, as voice, while timers %s', async (_, pass, away, counted) => {
  const { emit, setCalling } = await launch()
  await seconds(20)
  setCalling(true)
  emit('app:hide')
  await pass(away)
  emit('app:show')
  setCalling(false)
  await seconds(1)
  expect([total('chat'), total('voice')]).toEqual([20, counted])
})

test('counting stops when a call ends in the background', async () => {
  const { emit, setCalling, usage } = await launch()
  setCalling(true)
  emit('app:hide')
  await seconds(50)
  setCalling(false)
  await seconds(200)
  emit('app:show')
  expect(usage()).toMatchObject({ usedSeconds: 50, continuousSeconds: 250 })
})

test.each([
  ['continue', 1200],
  ['rest', 600],
] as const)('after "%s" the next reminder is for %i s', async (answer, reachedSeconds) => {
  quota = { remindIntervalMinutes: 10 }
  const { answerReminder, usage } = await launch()
  await seconds(600)
  expect(usage().pendingRemind).toEqual({ reachedSeconds: 600, nextRemindSeconds: 1200 })
  answerReminder(answer)
  await seconds(599)
  expect(usage().pendingRemind).toBeNull()
  await seconds(1)
  expect(usage().pendingRemind).toMatchObject({ reachedSeconds })
})

test('a break withdraws an unanswered reminder, and the next one comes after one interval', async () => {
  quota = { remindIntervalMinutes: 10 }
  const { emit, usage } = await launch()
  await seconds(600)
  isOffline = true
  emit('app:hide')
  await seconds(301)
  trace = []
  emit('app:show')
  expect([usage().pendingRemind, trace]).toEqual([null, ['USAGE_QUOTA_CHANGE']])
  await seconds(600)
  expect(usage().pendingRemind).toMatchObject({ reachedSeconds: 600 })
})

test.each([0, 5])(
  'a new interval of %i minutes raises no reminder for time that has passed',
  async minutes => {
    const { enterUsageScene } = await launch()
    await seconds(700)
    quota = { remindIntervalMinutes: minutes }
    enterUsageScene()
    await seconds(100)
    expect(trace).not.toContain('USAGE_REMIND')
  },
)

test('the quota is read only after every report has arrived', async () => {
  const { enterUsageScene, usage } = await launch()
  await seconds(40)
  trace = []
  enterUsageScene()
  enterUsageScene()
  await seconds(0.5)
  expect(trace).toEqual(['sync', 'quota', 'USAGE_QUOTA_CHANGE'])
  expect(usage().usedSeconds).toBe(40)
})

test('the last half hour is announced by the minute, the last minute by the second, and the limit once', async () => {
  quota = minorWith(1900)
  const { usage } = await launch()
  const changesWithin = async (count: number) => {
    trace = []
    await seconds(count)
    return trace.filter(entry => entry === 'USAGE_QUOTA_CHANGE').length
  }
  expect(await changesWithin(99)).toBe(0)
  expect(await changesWithin(1740)).toBe(29)
  expect(await changesWithin(60)).toBe(60)
  await changesWithin(30)
  expect(trace).toEqual(['minor_daily_limit', 'USAGE_MINOR_LIMIT'])
  expect(usage().blocked).toBe(true)
})

test('a verified guardian lifts the limit whatever else the service says', async () => {
  quota = { ...minorWith(0), blocked: true, guardianVerified: true }
  const { usage } = await launch()
  await seconds(5)
  expect(usage()).toMatchObject({ blocked: false, remainingSeconds: null })
})

test.each([
  ['the reset time', '2026-01-05 09:01:00', 50],
  ['midnight', null, 15 * 3600],
])(
  'a block ends at %s while the app stays open, or once the service has got there',
  async (_, resetAt, wait) => {
    quota = { ...minorWith(0), blocked: true, resetAt }
    const { usage } = await launch()
    trace = []
    await seconds(5)
    expect(trace).not.toContain('quota')
    suspend(wait)
    await seconds(6)
    expect([trace.includes('quota'), usage().blocked]).toEqual([true, true])
    quota = minorWith(3600)
    await seconds(60)
    expect(usage().blocked).toBe(false)
  },
)

test('a restart reports the stored session and goes on with the continuous use', async () => {
  await launch()
  await seconds(91) // last stored at 90 s
  suspend(60)
  const { usage } = await launch()
  await seconds(0.5)
  expect(reports).toMatchObject([{ duration: 90, endAt: new Date(2026, 0, 5, 9, 1, 30).toISOString() }])
  expect(usage().continuousSeconds).toBe(151)
})

test.each([
  [null, 1, true],
  [null, 24, false],
  ['2026-01-06 12:00:00', 24, true],
  ['2026-01-05 09:30:00', 1, false],
])('a block until %s, restarted offline after %i h, holds: %s', async (resetAt, hours, blocked) => {
  quota = { ...minorWith(0), blocked: true, resetAt }
  await launch()
  suspend(hours * 3600)
  isOffline = true
  expect((await launch()).usage().blocked).toBe(blocked)
})

test('a child regains no time by signing out and in, or by renewing the login', async () => {
  quota = minorWith(1000)
  const { emit, usage, userStore } = await launch()
  await seconds(100)
  emit('user-logout')
  userStore.clearAuth()
  userStore.setToken('second')
  emit('user-login')
  await seconds(100)
  expect(usage().remainingSeconds).toBe(800)
  isOffline = true
  userStore.setToken('renewed')
  expect(usage().remainingSeconds).toBe(800)
})

test('after a logout nothing is counted, and the next user inherits nothing', async () => {
  quota = { ...minorWith(0), blocked: true }
  const { emit, enterUsageScene, usage, userStore } = await launch()
  await seconds(100)
  isOffline = true
  enterUsageScene()
  userStore.clearAuth()
  await seconds(400)
  expect(storage.has('usageTimerState')).toBe(false)
  userStore.setToken('another')
  emit('user-login')
  await seconds(5)
  expect(usage()).toMatchObject({
    usedSeconds: 5,
    continuousSeconds: 5,
    blocked: false,
    remainingSeconds: null,
  })
})
