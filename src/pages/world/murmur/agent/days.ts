import type { MurmurPost } from '@/api/modules/murmur'
import { t } from '@/texts'
import { daysBetween, parseTime } from '@/utils/format/time'

function dayLabel(value: unknown): string {
  const time = parseTime(value)
  if (!time) return ''
  const n = daysBetween(time, Date.now())
  return n < 1 ? t('murmur.today') : n === 1 ? t('murmur.yesterday') : t('murmur.daysAgo', { n })
}

/** The posts by the label of their day, in the order of each day's first post. */
export function groupByDay(posts: MurmurPost[]): Map<string, MurmurPost[]> {
  const groups = new Map<string, MurmurPost[]>()
  for (const post of posts) {
    const label = dayLabel(post.createDate)
    groups.set(label, [...(groups.get(label) ?? []), post])
  }
  return groups
}
