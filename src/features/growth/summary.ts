import { api } from '@/api'
import type { Id } from '@/api/call'
import type { Engram, GrowthBadge, GrowthMilestone, GrowthPoint, StageNames } from '@/api/modules/growth'
import { readList } from '@/utils/format/values'

export interface GrowthSummary {
  hasSummary: boolean
  summary: {
    dominant_mood: string
    user_traits: string[]
    growth_moment: string
    relationship_since: string
    companion_days: number
  }
  milestones: GrowthMilestone[]
}

export async function loadGrowthSummary(agentId: Id): Promise<GrowthSummary> {
  const data = (await api.growth.summary(agentId)).data ?? {}
  const { summary } = data
  const profile = summary?.relationship_profile ?? {}
  return {
    hasSummary: !!summary,
    summary: {
      dominant_mood: profile.dominant_mood ?? '',
      user_traits: readList(profile.user_traits),
      growth_moment: profile.growth_moment || summary?.summary || '',
      relationship_since: profile.relationship_since ?? '',
      companion_days: Number(data.companion_days) || 0,
    },
    milestones: readList(summary?.milestones),
  }
}

export const fetchGrowthBadge = async (agentId: Id): Promise<GrowthBadge | null> =>
  (await api.growth.badge(agentId)).data ?? null

export const fetchGrowthTimeline = async (agentId: Id): Promise<GrowthPoint[]> =>
  readList((await api.growth.timeline(agentId)).data?.points)

export const fetchGrowthEngrams = async (agentId: Id, limit?: number): Promise<Engram[]> =>
  readList((await api.growth.engrams(agentId, limit)).data?.engrams)

export async function fetchGrowthStageNames(): Promise<StageNames | null> {
  const { data } = await api.growth.stageNames()
  return data && typeof data === 'object' ? data : null
}
