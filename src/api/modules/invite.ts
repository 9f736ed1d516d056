import { call } from '../call'

export const invite = {
  getInfo: call()('GET /invite/info'),
  getRecords: call()('GET /invite/records', (page: number = 1, limit: number = 20) => ({ page, limit })),
  getRewards: call()('GET /invite/rewards'),
  fillCode: call()('POST /invite/fillCode', (inviteCode: string) => ({ inviteCode })),
}
