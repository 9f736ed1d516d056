import type { GrowthBadge, GrowthMilestone, GrowthPoint, StageNames } from '@/api/modules/growth'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { parseTime } from '@/utils/format/time'
import type { GrowthSummary } from './summary'

export type StageLine = '' | 'joy' | 'calm' | 'trust' | 'blend'

export interface GrowthStage {
  /** Names the stage: `growth.<key>` is its text. */
  key: string
  /** How many of `total` are lit. */
  hearts: number
  total: number
  line: StageLine
  exp: '' | 'heart' | 'spar' | 'storm' | 'stream'
}

/** Days together needed for each heart, used when a doll's badge is unknown. */
const stageDayThresholds = [3, 5, 7, 12, 19, 35, 55, 60]

/** More than the service has ever used; each is drawn. */
const mostHearts = 20

const numberOf = (value: unknown) => Number(value) || 0
const capital = (word: string) => word.slice(0, 1).toUpperCase() + word.slice(1)

const ranked = <K extends string>(sums: Record<K, number>): [K, number][] =>
  (Object.entries(sums) as [K, number][]).sort((a, b) => b[1] - a[1])

function stageLine(timeline: readonly GrowthPoint[]): StageLine {
  const sum = (mood: string) => timeline.reduce((all, point) => all + numberOf(point.baseline?.[mood]), 0)
  const [[line, most], [, next]] = ranked({ joy: sum('joy'), calm: sum('calm'), trust: sum('trust') })
  return most <= 0 || most < 1.15 * next ? 'blend' : line
}

function stageExperience(milestones: readonly GrowthMilestone[]) {
  const count = (...categories: string[]) =>
    milestones.filter(milestone => categories.includes(milestone.category ?? '')).length
  const [[exp, most], [, next]] = ranked({
    heart: count('confession'),
    spar: count('conflict'),
    storm: count('life_event', 'birthday'),
  })
  return most < 2 || most === next ? 'stream' : exp
}

function litHearts(badge: GrowthBadge | null | undefined, total: number, days: number): number {
  if (!badge) return stageDayThresholds.filter(threshold => days >= threshold).length
  return badge.is_max_level ? total : numberOf(badge.lit_count)
}

function stageKey(hearts: number, total: number, line: string, exp: string): string {
  if (!line) return `stage${hearts}`
  if (!exp) return `line${capital(line)}`
  return `type${capital(line)}${capital(exp)}${hearts >= total ? 'Max' : ''}`
}

/** The relationship stage of a doll and its owner. */
export function growthStage(
  badge: GrowthBadge | null | undefined,
  days: number,
  timeline: readonly GrowthPoint[] = [],
  milestones: readonly GrowthMilestone[] = [],
): GrowthStage {
  const total = Math.min(badge?.total_count ?? 8, mostHearts)
  const hearts = Math.min(total, Math.max(0, litHearts(badge, total, days)))
  const line = hearts >= 2 ? stageLine(timeline) : ''
  const exp = hearts >= 6 ? stageExperience(milestones) : ''
  return { key: stageKey(hearts, total, line, exp), hearts, total, line, exp }
}

/** Whole days since the date's local midnight; 0 for a missing or future date. */
export function daysSinceDate(date: string | null | undefined): number {
  const start = parseTime(date?.slice(0, 10)) ?? Date.now()
  return Math.max(0, Math.round((Date.now() - start) / 86_400_000))
}

export function daysTogether(summary?: GrowthSummary['summary'], badge?: GrowthBadge | null): number {
  if (summary && summary.companion_days > 0) return summary.companion_days
  return badge?.days_together ?? daysSinceDate(summary?.relationship_since)
}

/** The service's name for a stage, else the app's own. */
export const stageNameOf = (key: string, names?: StageNames | null): string =>
  names?.[localeStore.state.locale]?.[key] || t(`growth.${key}`)
