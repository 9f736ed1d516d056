import { t } from '@/texts'
import { parseTime } from './time'

export interface TimeWords {
  justNow: () => string
  minutesAgo: (n: number) => string
  hoursAgo: (n: number) => string
  yesterday: () => string
  daysAgo: (n: number) => string
}

const commentWords: TimeWords = {
  justNow: () => t('entryComment.justNow'),
  minutesAgo: n => t('entryComment.minutesAgo', { n }),
  hoursAgo: n => t('entryComment.hoursAgo', { n }),
  yesterday: () => t('entryComment.yesterday'),
  daysAgo: n => t('entryComment.daysAgo', { n }),
}

/** How long ago something happened; empty for an unreadable time. */
export function formatTimeAgo(value: unknown, now = Date.now(), words = commentWords): string {
  const time = parseTime(value)
  if (!time) return ''
  const minutes = Math.floor((now - time) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return words.justNow()
  if (hours < 1) return words.minutesAgo(minutes)
  if (hours < 24) return words.hoursAgo(hours)
  return hours < 48 ? words.yesterday() : words.daysAgo(Math.floor(hours / 24))
}
