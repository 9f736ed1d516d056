import { effectScope, watch } from 'vue'
import { api } from '@/api'
import type { UsageEndReason, UsageQuotaReply, UsageSessionReport } from '@/api/modules/usage'
import { isCalling } from '@/features/call/current-call'
import { describeError } from '@/platform/log'
import { emitAppEvent, onAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { parseTime } from '@/utils/format/time'
import {
  clearUsageState,
  defaultBreakMinutes,
  defaultRemindMinutes,
  getRemainingSeconds,
  getUsageSnapshot,
  isBreak,
  persistUsageState,
  restoreUsageState,
  state,
  today,
} from './state'

// Counts the time that a signed-in user spends in the foreground or in a call, reports it to the service, asks for a
// rest after continuous use, and enforces the daily limit of minors.

/** Seconds left at which a minor is warned. */
export const minorWarningThresholds = [1800, 600]
export const urgentSeconds = 60
const reportSeconds = 300
/** A longer gap between two ticks is sleep, not use. */
const maxTickSeconds = 60

let started = false
let ticker: ReturnType<typeof setInterval> | undefined
let lastTickAt = 0
/** When the app went to the background; 0 in the foreground. */
let hiddenAt = 0
let callActive = false
let pendingReports: Promise<unknown> = Promise.resolve()
let latestSync = 0

const announce = (event: 'USAGE_REMIND' | 'USAGE_MINOR_LIMIT' | 'USAGE_QUOTA_CHANGE') =>
  emitAppEvent(event, getUsageSnapshot())

// ---- the service ---------------------------------------------------------------------------------------

/** Sends the session and starts a new one at once. A failed report is not repeated. */
function reportUsageSession(endReason: UsageEndReason) {
  const duration = Math.round(state.sessionSeconds)
  if (duration <= 0 || !userStore.isLoggedIn()) return
  const end = state.sessionEndAt || Date.now()
  const uncounted = (end - state.sessionStartAt) / 1000 - duration
  const start = isBreak(uncounted) ? end - duration * 1000 : state.sessionStartAt

  state.baseUsedSeconds += duration
  Object.assign(state, { sessionSeconds: 0, sessionStartAt: Date.now(), sessionEndAt: 0 })
  persistUsageState()
  const report: UsageSessionReport = {
    startAt: new Date(start).toISOString(),
    endAt: new Date(end).toISOString(),
    duration,
    scene: callActive ? 'voice' : 'chat',
    endReason,
  }
  const request = api.usage
    .reportSession(report)
    .catch(error => console.warn('[usage] session not reported', endReason, describeError(error)))
  pendingReports = pendingReports.then(() => request)
}

/** Reads the quota once every report has arrived, so that it includes them. A failure changes nothing. */
export async function syncUsageQuota() {
  const id = ++latestSync
  reportUsageSession('sync')
  await pendingReports
  if (id !== latestSync || !userStore.isLoggedIn()) return
  const reply = await api.usage.getQuota().catch(() => undefined)
  if (id === latestSync && reply?.data) applyQuota(reply.data)
}

function applyQuota(quota: UsageQuotaReply) {
  const remindMinutes = quota.remindIntervalMinutes ?? defaultRemindMinutes
  if (remindMinutes !== state.remindIntervalMinutes) {
    state.remindIntervalMinutes = remindMinutes
    state.remindedAt = lastRemindMark() // no reminder for time that has already passed
    state.pendingRemind = null
  }
  state.breakThresholdMinutes = quota.breakThresholdMinutes ?? defaultBreakMinutes
  state.minor = !!quota.minor
  state.guardianVerified = !!quota.guardianVerified
  state.dailyLimitMinutes = (!state.guardianVerified && quota.dailyLimitMinutes) || null
  state.baseUsedSeconds = Number(quota.usedSeconds ?? 0)
  state.chatSeconds = Number(quota.chatSeconds ?? 0)
  state.voiceSeconds = Number(quota.voiceSeconds ?? 0)
  state.blocked = !state.guardianVerified && !!quota.blocked
  state.resetAt = quota.resetAt ?? null
  if (!state.blocked) state.limitFired = false
  persistUsageState()
  announce('USAGE_QUOTA_CHANGE')
  if (state.blocked) fireUsageLimit()
}

// ---- counting ------------------------------------------------------------------------------------------

function countSinceLastTick() {
  const now = Date.now()
  const seconds = Math.min(maxTickSeconds, Math.max(0, (now - lastTickAt) / 1000))
  lastTickAt = now
  if (state.sessionEndAt) reportUsageSession('carry')
  state.sessionEndAt = 0
  state.continuousSeconds += seconds
  state.sessionSeconds += seconds
}

function usageTick() {
  const previousTickAt = lastTickAt
  const remainingBefore = getRemainingSeconds()
  countSinceLastTick()
  if (state.sessionSeconds >= reportSeconds) reportUsageSession('periodic')
  checkReminder()
  if (remainingBefore !== null) checkDailyLimit(remainingBefore)
  checkNewDay(previousTickAt)
  persistUsageState({ force: false })
}

function lastRemindMark() {
  const interval = state.remindIntervalMinutes * 60
  return interval > 0 ? Math.floor(state.continuousSeconds / interval) * interval : 0
}

function checkReminder() {
  const mark = lastRemindMark()
  if (mark <= Math.max(state.remindedAt, state.pendingRemind?.reachedSeconds ?? 0)) return
  state.pendingRemind = { reachedSeconds: mark, nextRemindSeconds: mark + state.remindIntervalMinutes * 60 }
  persistUsageState()
  reportUsageSession('threshold')
  announce('USAGE_REMIND')
}

function checkDailyLimit(remainingBefore: number) {
  const remaining = getRemainingSeconds()!
  const crossed = minorWarningThresholds.filter(
    mark => remaining <= mark && !state.warnedThresholds.includes(mark),
  )
  if (crossed.length) {
    state.warnedThresholds.push(...crossed)
    persistUsageState()
  }
  const isNewMinute = Math.ceil(remaining / 60) !== Math.ceil(remainingBefore / 60)
  if (remaining <= 0) fireUsageLimit()
  else if (
    crossed.length ||
    remaining <= urgentSeconds ||
    (isNewMinute && remaining <= minorWarningThresholds[0])
  )
    announce('USAGE_QUOTA_CHANGE')
}

function fireUsageLimit() {
  if (state.guardianVerified || state.limitFired) return
  state.limitFired = state.blocked = true
  persistUsageState()
  reportUsageSession('minor_daily_limit')
  announce('USAGE_MINOR_LIMIT')
}

/**
 * The count starts again at the service's reset time or, without one, probably at midnight. That is too early if the
 * phone's clock runs ahead, so a block is asked about every minute until the service has lifted it.
 */
function checkNewDay(previousTickAt: number) {
  const resetTime = parseTime(state.resetAt) ?? Infinity
  const isNewDay = state.day !== today()
  if (state.blocked) {
    const isNewMinute = Math.floor(previousTickAt / 60_000) < Math.floor(lastTickAt / 60_000)
    if (isNewMinute && (isNewDay || resetTime <= lastTickAt)) void syncUsageQuota()
    return
  }
  const isResetNow = previousTickAt < resetTime && resetTime <= lastTickAt
  if (isNewDay || isResetNow) void syncUsageQuota()
  if (isNewDay) Object.assign(state, { day: today(), warnedThresholds: [] })
}

function startTicking() {
  if (ticker) return
  lastTickAt = Date.now()
  ticker = setInterval(usageTick, 1000)
}

function stopTicking() {
  clearInterval(ticker)
  ticker = undefined
}

// ---- life cycle ----------------------------------------------------------------------------------------

/** After a rest or a break there is nothing to remind of. */
function endContinuousUse() {
  Object.assign(state, { continuousSeconds: 0, remindedAt: 0, pendingRemind: null })
  announce('USAGE_QUOTA_CHANGE')
}

function resumeUsageTimer() {
  if (hiddenAt && callActive && ticker) countSinceLastTick()
  else if (hiddenAt) {
    const away = Math.max(0, Date.now() - hiddenAt) / 1000
    if (isBreak(away)) endContinuousUse()
    else state.continuousSeconds += away
  }
  hiddenAt = 0
  if (!userStore.isLoggedIn()) return
  startTicking()
  refresh()
}

/** Repeats what is still unanswered, for a page that was not there to hear it, and reads the quota. */
function refresh() {
  if (state.pendingRemind) announce('USAGE_REMIND')
  if (state.blocked) announce('USAGE_MINOR_LIMIT')
  void syncUsageQuota()
}

function pauseUsageTimer() {
  hiddenAt = Date.now()
  if (callActive || !ticker) return
  stopTicking()
  reportUsageSession('background')
  persistUsageState()
}

function setUsageCallActive(active: boolean) {
  if (ticker) countSinceLastTick()
  reportUsageSession('sync') // a report has one scene
  callActive = active
  if (hiddenAt) pauseUsageTimer()
}

function resetUsageTimer() {
  stopTicking()
  latestSync++
  clearUsageState()
  announce('USAGE_QUOTA_CHANGE')
}

/** Call it after the login is restored. Further calls do nothing. */
export function startUsageTimer() {
  if (started) return
  started = true
  callActive = isCalling()
  onAppEvent('app:show', resumeUsageTimer)
  onAppEvent('app:hide', pauseUsageTimer)
  onAppEvent('user-login', () => hiddenAt || resumeUsageTimer())
  onAppEvent('user-logout', () => reportUsageSession('session_end'))
  effectScope(true).run(() => {
    watch(isCalling, setUsageCallActive, { flush: 'sync' })
    watch(userStore.loginNumber, resetUsageTimer, { flush: 'sync' })
  })

  if (!userStore.isLoggedIn()) return clearUsageState()
  restoreUsageState()
  void syncUsageQuota()
  startTicking()
  if (globalThis.document?.hidden) pauseUsageTimer()
}

/** For the pages that show `UsageNotices`, whenever they are entered. */
export function enterUsageScene() {
  startUsageTimer()
  if (userStore.isLoggedIn()) refresh()
}

/** A rest starts the continuous use again; otherwise the next reminder comes one interval later. */
export function answerReminder(answer: 'rest' | 'continue') {
  if (!state.pendingRemind) return
  if (answer === 'rest') {
    reportUsageSession('session_end')
    endContinuousUse()
  } else {
    Object.assign(state, { remindedAt: state.pendingRemind.reachedSeconds, pendingRemind: null })
    announce('USAGE_QUOTA_CHANGE')
  }
  persistUsageState()
}
