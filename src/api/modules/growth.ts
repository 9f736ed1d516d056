import { call, type Id } from '../call'

/** A doll's heart progress, as the service reports it. */
export interface GrowthBadge {
  total_count?: number
  is_max_level?: boolean
  lit_count?: number
  days_together?: number
}

export interface GrowthMilestone {
  id?: Id
  milestone_id?: Id
  /** YYYY-MM-DD. */
  date?: string | null
  title?: string
  content?: string
  category?: string
}

export interface GrowthPoint {
  baseline?: Record<string, unknown>
  [field: string]: unknown
}

/** One thing that a doll remembers, shown as a star. */
export interface Engram {
  id?: Id
  engram_id?: Id
  uuid?: string
  /** YYYY-MM-DD. */
  date?: string
  mood?: string
  /** How bright it still is, from 0 to 1. */
  decayed_strength?: number | string | null
  tag?: string
  content?: string
  /** Position in the star field, in percent. */
  x?: number | null
  y?: number | null
}

/** Names that the service gives to stages, by language and stage key. */
export type StageNames = Record<string, Record<string, string>>

export interface GrowthSummaryReply {
  companion_days?: number
  summary?: {
    summary?: string
    relationship_profile?: {
      dominant_mood?: string
      user_traits?: string[]
      growth_moment?: string
      relationship_since?: string
    }
    milestones?: GrowthMilestone[]
  } | null
}

export interface MoodSnapshot {
  agentId?: Id
  /** The doll's name. */
  doll?: string
  dominant_emotion?: string
  memory_count?: number
}

export interface CalendarMilestone {
  agentId?: Id
  doll?: string
  category?: string
  title?: string
  content?: string
}

export interface GrowthCalendarDay {
  snapshots?: MoodSnapshot[] | null
  milestones?: CalendarMilestone[] | null
}

const ofDoll = (agentId: Id) => ({ agentId })

export const growth = {
  summary: call<GrowthSummaryReply | null>()('GET /growth/summary', ofDoll),
  badge: call<GrowthBadge | null>()('GET /growth/badge', ofDoll),
  timeline: call<{ points?: GrowthPoint[] } | null>()('GET /growth/timeline', ofDoll),
  engrams: call<{ engrams?: Engram[] } | null>()('GET /growth/engrams', (agentId: Id, limit?: number) => ({
    agentId,
    limit,
  })),
  stageNames: call<StageNames | null>()('GET /growth/stage-names'),
  calendar: call()('GET /growth/calendar', ofDoll), // for a later page
  calendarAll: call<{ days?: Record<string, GrowthCalendarDay> | null } | null>()('GET /growth/calendar/all'),
}
