import { call } from '../call'

export const pin = {
  list: call()('GET /app/pin/list', (bizType: string | number) => ({ bizType })),
  set: call()('PUT /app/pin'),
}
