/*
 * Loads the updates of a plan page by page and gives each record what its card needs: a stable
 * key, trimmed text, a readable time and whether the text is long enough to fold.
 */
import { api } from '@/api'
import type { PlanUpdateRecord } from '@/api/modules/catalogue'
import { toListPage, usePagedList } from '@/utils/async/paged-list'

/** Shows the service's own clock time, whatever its zone: "2026-07-05T09:03:07Z" gives "2026-7-5 09:03:07". */
const formatUpdateTime = (text: string) =>
  text
    .trim()
    .replace(
      /^(\d{4})-(\d\d)-(\d\d)[ T](\d\d:\d\d:\d\d).*/,
      (_, year: string, month: string, day: string, clock: string) =>
        `${year}-${Number(month)}-${Number(day)} ${clock}`,
    )

export function normalizeUpdate(record: PlanUpdateRecord, page: number, position: number) {
  // Trimmed before it is measured, or a closing line break would count as a seventh line.
  const content = (record.content ?? '').trim()
  // A record without an id is keyed by its place, so position 3 of page 2 becomes "2-3".
  return {
    ...record,
    key: String(record.id ?? '') || `${page}-${position}`,
    content,
    clampable: content.split(/\r?\n/).length > 6 || content.length > 120,
    expanded: false,
    timeText: formatUpdateTime(record.publishTime ?? ''),
    images: (record.images ?? []).filter(Boolean),
  }
}
export type PlanUpdate = ReturnType<typeof normalizeUpdate>

export const usePlanUpdates = (planId: string) =>
  usePagedList(
    async (page, limit) => {
      const { items, total } = toListPage((await api.createVud.getPlanUpdates(planId, { page, limit })).data)
      return { total, items: items.map((record, position) => normalizeUpdate(record, page, position)) }
    },
    { key: update => update.key },
  )
