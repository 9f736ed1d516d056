import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import type { UsageSnapshot } from '@/shell/events'
import { parseTime } from '@/utils/format/time'
import { readObject } from '@/utils/format/values'

export const defaultRemindMinutes = 120
export const defaultBreakMinutes = 5

const storageKey = 'usageTimerState'
const saveIntervalMs = 30_000

export const today = () => new Date().toDateString()

/** Durations are fractional seconds, times are ms since the epoch. */
const initialState = () => ({
  /** Use since the last rest or break; it drives the reminders. */
  continuousSeconds: 0,
  /** The session is what has been counted and not yet reported. */
  sessionSeconds: 0,
  sessionStartAt: Date.now(),
  /** Set only for a session that an earlier run of the app left behind. */
  sessionEndAt: 0,
  /** The mark, in continuous seconds, of the last answered reminder. */
  remindedAt: 0,
  pendingRemind: null as UsageSnapshot['pendingRemind'],
  remindIntervalMinutes: defaultRemindMinutes,
  /** A longer absence is a break. */
  breakThresholdMinutes: defaultBreakMinutes,
  minor: false,
  guardianVerified: false,
  dailyLimitMinutes: null as number | null,
  /** The service's count for today, plus the sessions reported since. */
  baseUsedSeconds: 0,
  chatSeconds: 0,
  voiceSeconds: 0,
  blocked: false,
  resetAt: null as string | null,
  /** The current block has been announced. */
  limitFired: false,
  /** The warning marks that were announced on `day`. */
  warnedThresholds: [] as number[],
  day: today(),
  savedAt: 0,
})

export const state = initialState()

const getUsedSeconds = () => state.baseUsedSeconds + state.sessionSeconds

/** Null without a daily limit. */
export const getRemainingSeconds = () =>
  state.dailyLimitMinutes ? Math.max(0, state.dailyLimitMinutes * 60 - getUsedSeconds()) : null

export const isBreak = (seconds: number) => seconds > state.breakThresholdMinutes * 60

export const getUsageSnapshot = (): UsageSnapshot => ({
  minor: state.minor,
  dailyLimitMinutes: state.dailyLimitMinutes,
  usedSeconds: getUsedSeconds(),
  chatSeconds: state.chatSeconds,
  voiceSeconds: state.voiceSeconds,
  remainingSeconds: getRemainingSeconds(),
  blocked: state.blocked,
  resetAt: state.resetAt,
  continuousSeconds: state.continuousSeconds,
  pendingRemind: state.pendingRemind,
})

export function persistUsageState({ force = true } = {}) {
  const now = Date.now()
  if (!force && now - state.savedAt < saveIntervalMs) return
  state.savedAt = now
  writeStorage(storageKey, { ...state, sessionEndAt: state.sessionEndAt || now })
}

export function clearUsageState() {
  Object.assign(state, initialState())
  removeStorage(storageKey)
}

/** Takes over from the last run its unreported session, a block that still holds, and the continuous use. */
export function restoreUsageState() {
  const stored: Partial<typeof state> = readObject(readStorage(storageKey))
  const now = Date.now()
  const sameDay = stored.day === today()

  state.breakThresholdMinutes = Number(stored.breakThresholdMinutes) || defaultBreakMinutes
  state.remindIntervalMinutes = Number(stored.remindIntervalMinutes) || defaultRemindMinutes
  state.sessionSeconds = Number(stored.sessionSeconds) || 0
  state.sessionStartAt = Number(stored.sessionStartAt) || now
  state.sessionEndAt = (state.sessionSeconds > 0 && Number(stored.sessionEndAt || stored.savedAt)) || 0
  state.guardianVerified = !!stored.guardianVerified
  if (sameDay && Array.isArray(stored.warnedThresholds)) state.warnedThresholds = stored.warnedThresholds

  const resetTime = parseTime(stored.resetAt)
  const stillHolds = resetTime ? now < resetTime : sameDay
  if (stored.blocked && stillHolds && !state.guardianVerified) {
    state.blocked = true
    state.resetAt = stored.resetAt ?? null
    state.dailyLimitMinutes = stored.dailyLimitMinutes || null
    state.baseUsedSeconds = Number(stored.baseUsedSeconds) || 0
    state.minor = !!stored.minor
  }

  const gap = stored.savedAt ? Math.max(0, now - stored.savedAt) / 1000 : Infinity
  if (isBreak(gap)) return
  state.continuousSeconds = (Number(stored.continuousSeconds) || 0) + gap
  state.remindedAt = Number(stored.remindedAt) || 0
  state.pendingRemind = stored.pendingRemind?.reachedSeconds ? stored.pendingRemind : null
}
