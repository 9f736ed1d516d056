import type { GrowthCalendarDay } from '@/api/modules/growth'
import type { WacalEvent } from '@/api/modules/wacal'
import { splitDateKey } from '@/features/calendar/calendar'
import { lunarInfoOfKey } from '@/features/calendar/lunar'
import { milestoneCategoryStyle, moodStyle } from '@/features/growth/styles'

/** The colours of a day's first mood and first milestone. */
function growthDots(day?: GrowthCalendarDay): string[] {
  const mood = day?.snapshots?.[0]
  const milestone = day?.milestones?.[0]
  return [
    mood && moodStyle(mood.dominant_emotion),
    milestone && milestoneCategoryStyle(milestone.category),
  ].flatMap(style => style?.color ?? [])
}

export const toCell = (key: string, events: WacalEvent[], growth?: GrowthCalendarDay) => ({
  key,
  day: splitDateKey(key).day,
  lunar: lunarInfoOfKey(key),
  growthDots: growthDots(growth),
  kinds: [...new Set(events.map(({ type }) => type))],
})
export type WacalCell = ReturnType<typeof toCell>
