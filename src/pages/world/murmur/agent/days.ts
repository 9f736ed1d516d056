import type { MurmurPost } from '@/api/modules/murmur'
import { t } from '@/texts'
import { groupBy } from '@/utils/format/lists'
import { daysBetween, parseTime } from '@/utils/format/time'

function dayLabel(value: unknown): string {
  const time = parseTime(value)
  if (!time) return ''
  const n = daysBetween(time, Date.now())
  return n < 1 ? t('murmur.today') : n === 1 ? t('murmur.yesterday') : t('murmur.daysAgo', { n })
}

export const groupByDay = (posts: MurmurPost[]) => groupBy(posts, post => dayLabel(post.createDate))
