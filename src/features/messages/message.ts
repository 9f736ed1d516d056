import type { UserMessage } from '@/api/modules/message'
import { t } from '@/texts'
import { formatClock, formatDate, parseTime } from '@/utils/format/time'
import { formatTimeAgo, type TimeWords } from '@/utils/format/time-ago'

type Sourced = Pick<UserMessage, 'sourceType'>

const murmurTypeOf = ({ sourceType }: Sourced) => (sourceType ?? '').toLowerCase()

export const isMurmurNotification = (message: Sourced) => murmurTypeOf(message).startsWith('murmur_')

export const murmurNotificationKind = (message: UserMessage) =>
  (['relation', 'mention', 'like'] as const).find(kind => murmurTypeOf(message).includes(kind)) ?? 'comment'

const gradients = [
  '#e7c19c, #d79a86',
  '#d7c4e0, #b79ecb',
  '#d9bdc2, #c595a0',
  '#cfc09a, #ad9a66',
  '#a9c3cb, #7fa0ae',
  '#b7c2a8, #8da079',
]

/** The background of a missing avatar; the same key always gets the same one. */
export function avatarGradient(key: unknown): string {
  const units = String(key ?? '').split('')
  const hash = units.reduce((sum, unit) => (31 * sum + unit.charCodeAt(0)) >>> 0, 0)
  return `linear-gradient(150deg, ${gradients[hash % gradients.length]})`
}

export const isToday = (value: unknown) => formatDate(value) === formatDate(Date.now())

const murmurTimeWords: TimeWords = {
  justNow: () => t('murmur.justNow'),
  minutesAgo: n => t('murmur.minutesAgo', { n }),
  hoursAgo: n => t('murmur.hoursAgo', { n }),
  yesterday: () => t('murmur.yesterday'),
  daysAgo: n => t('murmur.daysAgo', { n }),
}

/** The age of a post, chat or play. */
export const formatAge = (value: unknown) => formatTimeAgo(value, Date.now(), murmurTimeWords)

/** A message's age, or its clock or date once that says more. Empty for an unreadable time. */
export function relativeMessageTime(value: unknown, words = murmurTimeWords): string {
  const time = parseTime(value)
  if (time === undefined) return ''
  const now = new Date()
  const minutes = Math.floor((now.getTime() - time) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (minutes < 1) return words.justNow()
  if (hours < 1) return words.minutesAgo(minutes)
  if (isToday(time)) return hours < 3 ? words.hoursAgo(hours) : formatClock(time)
  if (formatDate(time) === formatDate(now.setDate(now.getDate() - 1)))
    return `${words.yesterday()} ${formatClock(time)}`
  return hours < 7 * 24 ? words.daysAgo(Math.floor(hours / 24)) : formatDate(time).slice(5)
}
