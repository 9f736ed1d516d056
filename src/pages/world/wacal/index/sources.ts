import { watch } from 'vue'
import { api } from '@/api'
import { readForChange } from '@/api/login'
import type { WacalEvent } from '@/api/modules/wacal'
import { useCalendarLoader } from '@/features/calendar/shows'
import { fetchVaultDolls } from '@/features/vault/data/requests'
import { readAfterWrites } from '@/features/vault/data/write-queue'
import { useLoader } from '@/utils/async/loader'
import type { Filters } from './filters'
import type { Period } from './period'

/** An event belongs to the day that lists it: a show is listed on each of its days. */
export async function fetchMonth(yearMonth: string) {
  const { data } = await readAfterWrites(() => api.wacal.month(yearMonth))
  const events = Object.entries(data?.days ?? {}).flatMap(([day, events]) =>
    (events ?? []).map((event): WacalEvent => ({ ...event, date: day })),
  )
  return { events, cities: data?.cities?.filter(Boolean) ?? [] }
}

/** All that the calendar loads. Each list keeps its last content when a request fails. */
export function useSources(period: Period, filters: Filters) {
  const month = useCalendarLoader((asksLogin?: boolean) => {
    const read = () => fetchMonth(period.yearMonth)
    return asksLogin ? readForChange(read) : read()
  })
  const upcoming = useLoader(
    async () => (await readAfterWrites(() => api.wacal.upcoming(filters.scope === 'all' ? 200 : 50))).data,
  )
  const done = useCalendarLoader(async () => (await api.wacal.doneTodos()).data)
  const growth = useLoader(async () => (await api.growth.calendarAll()).data?.days ?? {})
  const dolls = useLoader(fetchVaultDolls)

  watch(
    () => period.yearMonth,
    () => month.load(true), // the grid has no failed state
  )
  watch(
    () => filters.scope,
    scope => scope === 'all' && upcoming.load(),
  )
  watch(
    () => filters.type,
    type => type === 'done' && done.load(),
  )

  async function reloadEvents() {
    await Promise.all([month.load(), upcoming.load(), filters.type === 'done' && done.load()])
  }

  async function reloadAll() {
    await Promise.all([reloadEvents(), growth.load(), !dolls.data?.length && dolls.load()])
  }

  /** The month's events, then the upcoming ones; an event can be in both. */
  const allEvents = () => [...(month.data?.events ?? []), ...(upcoming.data ?? [])]

  return { month, upcoming, done, growth, dolls, allEvents, reloadEvents, reloadAll }
}
export type Sources = ReturnType<typeof useSources>
