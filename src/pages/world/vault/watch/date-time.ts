import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { daysBetween } from '@/utils/format/time'

export type TimeUnit = 'Hours' | 'Minutes' | 'Seconds'

/** Months since the year 0. */
const monthIndex = (date: Date) => 12 * date.getFullYear() + date.getMonth()

/** The moment being chosen and the month on show. The result lies within the limits; while editing it need not. */
export function useDateTimeChoice(min: Date, max: Date) {
  const pending = shallowRef(new Date())
  const viewMonth = ref(0)
  const dayOfView = (day: number) => new Date(Math.floor(viewMonth.value / 12), viewMonth.value % 12, day)
  const limit = (date: Date) => new Date(clamp(+date, +min, +max))

  function startAt(date: Date) {
    pending.value = limit(date)
    viewMonth.value = monthIndex(pending.value)
  }

  function change(apply: (date: Date) => unknown) {
    const date = new Date(pending.value)
    apply(date)
    pending.value = date
  }

  /** Six weeks, from the Sunday on or before the first of the month. */
  const calendarCells = computed(() =>
    Array.from({ length: 42 }, (_, index) => {
      const date = dayOfView(1 - dayOfView(1).getDay() + index)
      return {
        date,
        inMonth: monthIndex(date) === viewMonth.value,
        today: daysBetween(date, new Date()) === 0,
        selected: daysBetween(date, pending.value) === 0,
        disabled: daysBetween(min, date) < 0 || date > max,
      }
    }),
  )

  function chooseDay(day: Date) {
    change(date => date.setFullYear(day.getFullYear(), day.getMonth(), day.getDate()))
    viewMonth.value = monthIndex(day)
  }

  /** Wraps within the unit: nothing carries over to the next one. */
  function step(unit: TimeUnit, by: 1 | -1) {
    const size = unit === 'Hours' ? 24 : 60
    change(date => date[`set${unit}`]((date[`get${unit}`]() + by + size) % size))
  }

  return proxyRefs({
    pending,
    calendarCells,
    monthStart: computed(() => dayOfView(1)),
    startAt,
    chooseDay,
    step,
    canMove: (months: number) =>
      viewMonth.value + months >= monthIndex(min) && viewMonth.value + months <= monthIndex(max),
    move: (months: number) => (viewMonth.value += months),
    setMinute: (minute: number) => change(date => date.setMinutes(minute, 0, 0)),
    result: () => limit(pending.value),
  })
}
