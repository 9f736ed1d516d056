import { t } from '@/texts'
import { formatDate, parseTime } from './time'

/** In seconds, each with its texts for one and for several. */
const units = [
  [86_400, 'story.editedDayAgo', 'story.editedDaysAgo'],
  [3600, 'story.editedHourAgo', 'story.editedHoursAgo'],
  [60, 'story.editedMinuteAgo', 'story.editedMinutesAgo'],
] as const

/** How long ago something was edited, or the date from a week on; empty for an unreadable time. Digits may count seconds. */
export function formatRelativeTime(value: unknown, now = Date.now()): string {
  const time = /^\d{1,12}$/.test(String(value)) ? Number(value) * 1000 : parseTime(value)
  if (time === undefined) return ''
  const seconds = (now - time) / 1000
  if (seconds >= 7 * 86_400) return formatDate(time)
  const unit = units.find(([length]) => seconds >= length)
  if (!unit) return t('story.editedJustNow')
  const count = Math.floor(seconds / unit[0])
  return t(count === 1 ? unit[1] : unit[2], { count })
}
