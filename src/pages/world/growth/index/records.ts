import { daysTogether, growthStage } from '@/features/growth/stage'
import {
  fetchGrowthBadge,
  fetchGrowthEngrams,
  fetchGrowthStageNames,
  fetchGrowthTimeline,
  loadGrowthSummary,
} from '@/features/growth/summary'
import { maxMemories } from './galaxy/layout'

const valueOf = <Value>(result: PromiseSettledResult<Value>) =>
  result.status === 'fulfilled' ? result.value : undefined

/** A failed call leaves its part of the page empty. Rejects only when nothing about the doll arrived. */
export async function loadAll(agentId: string) {
  const results = await Promise.allSettled([
    loadGrowthSummary(agentId),
    fetchGrowthBadge(agentId),
    fetchGrowthEngrams(agentId, maxMemories),
    fetchGrowthTimeline(agentId),
    fetchGrowthStageNames(),
  ])
  const failures = results.slice(0, 4).filter(result => result.status === 'rejected')
  if (failures.length === 4) throw failures[0].reason

  const summary = valueOf(results[0])
  const badge = valueOf(results[1])
  const engrams = valueOf(results[2])?.slice(0, maxMemories) ?? []
  const milestones = [...(summary?.milestones ?? [])].sort((a, b) =>
    (a.date ?? '').localeCompare(b.date ?? ''),
  )
  const days = daysTogether(summary?.summary, badge)
  return {
    days,
    stage: growthStage(badge, days, valueOf(results[3]), milestones),
    stageNames: valueOf(results[4]),
    engrams,
    milestones,
    hasContent: !!(summary?.hasSummary || badge || milestones.length || engrams.length),
  }
}
