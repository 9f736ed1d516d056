import { call } from '../call'

/** Today's use, and the limits that apply to the user. */
export interface UsageQuotaReply {
  /** 0 switches the reminders off. */
  remindIntervalMinutes?: number | null
  breakThresholdMinutes?: number | null
  minor?: boolean
  /** Lifts the limit and the block, whatever their fields say. */
  guardianVerified?: boolean
  dailyLimitMinutes?: number | null
  usedSeconds?: number
  chatSeconds?: number
  voiceSeconds?: number
  blocked?: boolean
  /** When the block ends. */
  resetAt?: string | null
}

export type UsageEndReason =
  'periodic' | 'threshold' | 'sync' | 'carry' | 'background' | 'minor_daily_limit' | 'session_end'

export interface UsageSessionReport {
  /** ISO 8601, UTC. */
  startAt: string
  endAt: string
  /** Whole seconds. */
  duration: number
  scene: 'chat' | 'voice'
  endReason: UsageEndReason
}

export const usage = {
  getQuota: call<UsageQuotaReply | null>()('GET /user/usage/quota'),
  reportSession: call<void, UsageSessionReport>({ keepalive: true, asksLogin: false })(
    'POST /user/usage/session',
  ),
}
