import { t } from '@/texts'
import { parseTime } from './time'

/** How long ago something happened; empty for an unreadable time. */
export function formatTimeAgo(value: unknown, now = Date.now()): string {
  const time = parseTime(value)
  if (!time) return ''
  const minutes = Math.floor((now - time) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return t('entryComment.justNow')
  if (hours < 1) return t('entryComment.minutesAgo', { n: minutes })
  if (hours < 24) return t('entryComment.hoursAgo', { n: hours })
  return hours < 48 ? t('entryComment.yesterday') : t('entryComment.daysAgo', { n: Math.floor(hours / 24) })
}
