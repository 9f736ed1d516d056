/*
 * Reads and sets pins; `set` sends `bizId` as a string and a missing `pinned` as false, never as
 * undefined.
 */
import { call, listCall, type Id } from '../call'

export type PinType = 'vault_item' | 'home_agent'

export const pin = {
  list: listCall<string>()('GET /app/pin/list', (bizType: PinType) => ({ bizType })),
  set: call<void>()('PUT /app/pin', (record: { bizType: PinType; bizId: Id; pinned?: boolean }) => ({
    ...record,
    bizId: String(record.bizId),
    pinned: !!record.pinned,
  })),
}
