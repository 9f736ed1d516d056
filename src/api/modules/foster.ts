import { call } from '../call'

export const foster = {
  createShare: call()('POST /app/foster/share'),
  list: call()('GET /app/foster/list/{agentId}'),
  cancel: call()('POST /app/foster/cancel', (fosterId: any) => ({ fosterId })),
  shareInfo: call()('GET /app/foster/share/info/{shareCode}'),
  bind: call()('POST /app/foster/bind', (shareCode: any) => ({ shareCode })),
  state: call()('GET /app/foster/state/{agentId}'),
}
