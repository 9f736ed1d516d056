import { call } from '../call'

export const invite = {
  getInfo: call()('GET /invite/info'),
  getRecords: call()('GET /invite/records', (page: string | number, limit: string | number) => ({
    page,
    limit,
  })),
  getRewards: call()('GET /invite/rewards'),
  fillCode: call()('POST /invite/fillCode', (inviteCode: any) => ({ inviteCode })),
}
