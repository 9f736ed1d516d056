import { call } from '../call'

export const usage = {
  getQuota: call()('GET /user/usage/quota'),
  reportSession: call()('POST /user/usage/session'),
}
