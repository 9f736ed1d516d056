import type { Agent } from '../agents'

const reviewMs = 30_000
const timers = new WeakMap<Agent, NodeJS.Timeout>()

function setReview(doll: Agent, publishAuditStatus: string, publishAuditReason = '') {
  clearTimeout(timers.get(doll))
  doll.config = { ...doll.config, publishAuditStatus, publishAuditReason }
}

/** The review approves the doll after a short while, unless a test rejects it first. */
export function requestReview(doll: Agent) {
  setReview(doll, 'pending')
  timers.set(doll, setTimeout(() => approveReview(doll), reviewMs).unref())
}

export function approveReview(doll: Agent) {
  setReview(doll, '')
  doll.publishStatus = 1
  doll.publishedAt = Date.now()
}

export const rejectReview = (doll: Agent, reason = '') => setReview(doll, 'rejected', reason)

/** Also withdraws a pending request. */
export function recall(doll: Agent) {
  setReview(doll, '')
  doll.publishStatus = 2
}
