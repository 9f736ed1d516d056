import type { PinType } from '../../src/api/modules/pin'
import type { Service } from '../service'
import { sampleUserId, userSlice } from '../state'

/** Pinned ids, the most recently pinned first. */
export const pinsOf = userSlice<Record<PinType, string[]>>(user => ({
  home_agent: user.id === sampleUserId ? ['2001'] : [],
  vault_item: [],
}))

export function pin(service: Service) {
  service.on('GET /app/pin/list', call => pinsOf(call)[call.query.bizType])
  service.on('PUT /app/pin', call => {
    const { bizType, bizId, pinned } = call.body
    const others = pinsOf(call)[bizType].filter(id => id !== bizId)
    pinsOf(call)[bizType] = pinned ? [bizId, ...others] : others
  })
}
