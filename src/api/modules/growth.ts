import { call, type Id } from '../call'

const ofDoll = (agentId: Id) => ({ agentId })

export const growth = {
  summary: call()('GET /growth/summary', ofDoll),
  badge: call()('GET /growth/badge', ofDoll),
  timeline: call()('GET /growth/timeline', ofDoll),
  engrams: call()('GET /growth/engrams', (agentId: Id, limit?: number) => ({ agentId, limit })),
  stageNames: call()('GET /growth/stage-names'),
  calendar: call()('GET /growth/calendar', ofDoll),
  calendarAll: call()('GET /growth/calendar/all'),
}
