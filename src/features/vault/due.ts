import { parseTime } from '@/utils/format/time'

interface Deadline {
  status?: string
  etaDays?: number | null
  making?: { etaDate?: string; etaDays?: number | null } | null
}

const dayMs = 86_400_000

/** Whole days until an item needs its owner; negative when overdue, undefined without a deadline. */
function daysLeft({ status, etaDays, making }: Deadline): number | undefined {
  const days = etaDays ?? (status === 'make' ? making?.etaDays : undefined)
  if (days != null || status !== 'make' || !making?.etaDate) return days ?? undefined
  const eta = parseTime(making.etaDate)
  return eta === undefined ? undefined : Math.floor((eta - new Date().setHours(0, 0, 0, 0)) / dayMs)
}

/** Items on their way whose deadline has passed or is at most this far. */
export const countDueSoonItems = (items: readonly Deadline[], days = 3): number =>
  items.filter(item => {
    const left = ['ship', 'make', 'post', 'tail'].includes(item.status ?? '') ? daysLeft(item) : undefined
    return left !== undefined && left <= days
  }).length
