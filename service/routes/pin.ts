import type { Service } from '../service'

export function pin(service: Service) {
  service.on('GET /app/pin/list', ({ state, user, query }) => state.pins[`${user.id}:${query.bizType}`] ?? [])
  service.on('PUT /app/pin', ({ state, user, body: { bizType, bizId, pinned } }) => {
    const key = `${user.id}:${bizType}`
    const others = (state.pins[key] ?? []).filter(id => id !== String(bizId))
    state.pins[key] = pinned ? [String(bizId), ...others] : others
  })
}
