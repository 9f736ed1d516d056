import { call } from '../call'

export const member = {
  getPlans: call()('GET /member/plans'),
  getInfo: call()('GET /member/info'),
  createOrder: call()('POST /member/orders'),
  cancelAutoRenew: call()('POST /member/auto-renew/cancel'),
  getUsage: call()('GET /member/usage'),
}
