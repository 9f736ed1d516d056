import type { StoryListEntry } from '@/api/modules/story'
import { t } from '@/texts'
import { formatDate, parseTime } from '@/utils/format/time'

export const storyStatus = ({ status }: StoryListEntry) =>
  status === 'published' || status === 'pending' || status === 'rejected' ? status : 'draft'

/** In seconds, each with its texts for one and for several. */
const units = [
  [86_400, 'story.editedDayAgo', 'story.editedDaysAgo'],
  [3600, 'story.editedHourAgo', 'story.editedHoursAgo'],
  [60, 'story.editedMinuteAgo', 'story.editedMinutesAgo'],
] as const

/** How long ago the story was edited, or the date from a week on; empty when that is not known. */
export function storyEditedTime(story: Omit<StoryListEntry, 'id'>, now = Date.now()): string {
  const text = String(story.updateDate || story.updatedAt || story.updateTime || '').trim()
  const time = /^\d{1,12}$/.test(text) ? Number(text) * 1000 : parseTime(text)
  if (time === undefined) return /^(\d{4})[-/]?(\d\d)[-/]?(\d\d)/.exec(text)?.slice(1).join('-') ?? ''
  const seconds = (now - time) / 1000
  if (seconds >= 7 * 86_400) return formatDate(time)
  const unit = units.find(([length]) => seconds >= length)
  if (!unit) return t('story.editedJustNow')
  const count = Math.floor(seconds / unit[0])
  return t(count === 1 ? unit[1] : unit[2], { count })
}
