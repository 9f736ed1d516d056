import { computed, proxyRefs, ref } from 'vue'
import { dateKey, monthGrid, splitDateKey, todayDateKey } from '@/features/calendar/calendar'
import { t } from '@/texts'
import { formatDate } from '@/utils/format/time'
import { useChoice } from './preferences'

export type CalendarView = 'month' | 'week'

/** The displayed month or week, and the selected day. Stepping leaves the selection where it is. */
export function usePeriod(firstDay = '') {
  const today = ref(todayDateKey())
  const selected = ref(firstDay && formatDate(firstDay) === firstDay ? firstDay : today.value)
  const view = useChoice<CalendarView>('qvl_cal_view', ['month', 'week'])
  /** "2026-03" */
  const yearMonth = ref(selected.value.slice(0, 7))
  const year = computed(() => splitDateKey(yearMonth.value).year)
  const month = computed(() => splitDateKey(yearMonth.value).month)

  /** The month's date keys, after an empty text for each weekday before the 1st. */
  const monthDays = computed(() =>
    monthGrid(year.value, month.value - 1).map(day => (day ? dateKey(year.value, month.value - 1, day) : '')),
  )
  const lastWeek = computed(() => Math.ceil(monthDays.value.length / 7) - 1)
  const weekOfSelected = () => Math.max(0, Math.floor(monthDays.value.indexOf(selected.value) / 7))
  const week = ref(weekOfSelected())

  /** A week that spans two months shows as two partial weeks. */
  const shownDays = computed(() =>
    view.value === 'week' ? monthDays.value.slice(7 * week.value, 7 * week.value + 7) : monthDays.value,
  )

  const title = computed(() => {
    if (view.value === 'month') return `${year.value} 年 ${month.value} 月`
    const days = shownDays.value.filter(Boolean).map(key => splitDateKey(key).day)
    return t('wacal.weekRange', { m: month.value, a: days[0], b: days[days.length - 1] })
  })

  function step(direction: 1 | -1) {
    const nextWeek = week.value + direction
    if (view.value === 'week' && nextWeek >= 0 && nextWeek <= lastWeek.value) {
      week.value = nextWeek
      return
    }
    const first = new Date(year.value, month.value - 1 + direction, 1)
    yearMonth.value = dateKey(first.getFullYear(), first.getMonth(), 1).slice(0, -3)
    week.value = direction > 0 ? 0 : lastWeek.value
  }

  function setView(next: CalendarView) {
    if (next === view.value) return
    view.value = next
    week.value = weekOfSelected()
  }

  /** After midnight, the selection moves on if it stood on today. */
  function updateToday() {
    const isOnToday = selected.value === today.value
    today.value = todayDateKey()
    if (!isOnToday || selected.value === today.value) return
    selected.value = today.value
    yearMonth.value = today.value.slice(0, 7)
    week.value = weekOfSelected()
  }

  return proxyRefs({
    today,
    selected,
    view,
    yearMonth,
    year,
    month,
    monthDays,
    shownDays,
    title,
    step,
    setView,
    updateToday,
  })
}
export type Period = ReturnType<typeof usePeriod>
