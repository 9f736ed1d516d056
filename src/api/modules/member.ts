import { call } from '../call'

/** The daily quota of free characters. */
export interface MemberUsage {
  dailyChatCharLimit?: number | null
  dailyChatCharUsed?: number | null
}

export const member = {
  getPlans: call()('GET /member/plans'),
  getInfo: call<{ member?: boolean } | null>()('GET /member/info'),
  createOrder: call()('POST /member/orders'),
  cancelAutoRenew: call()('POST /member/auto-renew/cancel'),
  getUsage: call<MemberUsage | null>()('GET /member/usage'),
}
