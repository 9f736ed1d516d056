import { call } from '../call'

export const growth = {
  summary: call()('GET /growth/summary', (agentId: string | number) => ({ agentId })),
  badge: call()('GET /growth/badge', (agentId: string | number) => ({ agentId })),
  timeline: call()('GET /growth/timeline', (agentId: string | number) => ({ agentId })),
  engrams: call()('GET /growth/engrams', (agentId: string | number) => ({ agentId })),
  stageNames: call()('GET /growth/stage-names'),
  calendarAll: call()('GET /growth/calendar/all'),
}
