import { computed, inject, proxyRefs, type InjectionKey } from 'vue'
import { preferredWacalCities, sortWacalCities } from '@/features/calendar/calendar'
import { useBackground } from './background'
import { toCell } from './cells'
import { createChanges } from './changes'
import { useFilters, type Filters } from './filters'
import { usePeriod, type Period } from './period'
import { useMonthShare } from './poster'
import { agendaSections, doneSections, eventsOn, hasContent } from './sections'
import { useSources, type Sources } from './sources'

/** What the grid and the lower panel show of the loaded data, under the current filters. */
function useContent(period: Period, filters: Filters, sources: Sources) {
  const { month, upcoming, done, growth } = sources
  const monthEvents = computed(() => month.data?.events.filter(filters.passes) ?? [])

  const cells = computed(() =>
    period.shownDays.map(date =>
      date ? toCell(date, eventsOn(date, monthEvents.value), growth.data?.[date]) : null,
    ),
  )

  const mode = computed(() =>
    filters.type === 'done' ? 'done' : period.selected === period.today ? 'agenda' : 'day',
  )

  const sections = computed(() => {
    if (mode.value === 'done') return doneSections(done.data ?? [])
    const growthDays = (!filters.type && growth.data) || {}
    if (mode.value === 'agenda')
      return agendaSections(
        sources.allEvents().filter(filters.passes),
        growthDays,
        period.today,
        filters.scope,
      )
    const date = period.selected
    return [{ date, growth: growthDays[date], events: eventsOn(date, monthEvents.value) }].filter(hasContent)
  })

  return proxyRefs({
    cells,
    mode,
    sections,
    loading: computed(() => (mode.value === 'done' ? done.loading : month.loading || upcoming.loading)),
    failed: computed(() => (mode.value === 'done' ? done.failed : month.failed)),
    error: computed(() => (mode.value === 'done' ? done.error : month.error)),
    cityOptions: computed(() =>
      sortWacalCities([...preferredWacalCities, ...(month.data?.cities ?? []), ...filters.cities]),
    ),
  })
}

export function createCalendarPage(firstDay?: string) {
  const period = usePeriod(firstDay)
  const filters = useFilters()
  const sources = useSources(period, filters)
  return {
    period,
    filters,
    sources,
    content: useContent(period, filters, sources),
    changes: createChanges(sources),
    background: useBackground(),
    share: useMonthShare(period, sources),
  }
}

export const calendarPageKey: InjectionKey<ReturnType<typeof createCalendarPage>> = Symbol('calendar')
export const useCalendarPage = () => inject(calendarPageKey)!
