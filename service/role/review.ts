import type { Agent } from '../agents'
import { reviewMessage, sendMessage } from '../messages/messages'
import type { Call } from '../service'

type Scope = Pick<Call, 'state'>

const reviewMs = 30_000
const timers = new WeakMap<Agent, NodeJS.Timeout>()

function setReview(doll: Agent, publishAuditStatus: string, publishAuditReason = '') {
  clearTimeout(timers.get(doll))
  doll.config = { ...doll.config, publishAuditStatus, publishAuditReason }
}

/** The review approves the doll after a short while, unless a test rejects it first. */
export function requestReview(scope: Scope, doll: Agent) {
  setReview(doll, 'pending')
  timers.set(doll, setTimeout(() => approveReview(scope, doll), reviewMs).unref())
}

export function approveReview(scope: Scope, doll: Agent) {
  setReview(doll, '')
  doll.publishStatus = 1
  sendMessage(scope, doll.userId, reviewMessage(doll, true))
  doll.publishedAt = Date.now()
}

export function rejectReview(scope: Scope, doll: Agent, reason = '') {
  setReview(doll, 'rejected', reason)
  sendMessage(scope, doll.userId, reviewMessage(doll, false, reason))
}

/** Also withdraws a pending request. */
export function recall(doll: Agent) {
  setReview(doll, '')
  doll.publishStatus = 2
}
