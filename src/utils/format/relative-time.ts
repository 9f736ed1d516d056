import { t } from '@/texts'
import { formatDate, parseTime } from './time'

/** In seconds, each with its text. */
const units = [
  [86_400, 'story.editedDaysAgo'],
  [3600, 'story.editedHoursAgo'],
  [60, 'story.editedMinutesAgo'],
] as const

/** How long ago something was edited, or the date from a week on; empty for an unreadable time. Digits may count seconds. */
export function formatRelativeTime(value: unknown, now = Date.now()): string {
  const time = /^\d{1,12}$/.test(String(value)) ? Number(value) * 1000 : parseTime(value)
  if (time === undefined) return ''
  const seconds = (now - time) / 1000
  if (seconds >= 7 * 86_400) return formatDate(time)
  const unit = units.find(([length]) => seconds >= length)
  if (!unit) return t('story.editedJustNow')
  const [length, text] = unit
  return t(text, { count: Math.floor(seconds / length) })
}
