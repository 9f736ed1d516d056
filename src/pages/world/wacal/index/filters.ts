import { computed, proxyRefs, ref } from 'vue'
import type { WacalEvent } from '@/api/modules/wacal'
import { toggled } from '@/utils/format/lists'
import { useChoice, usePreference } from './preferences'

/** Empty for all kinds; "done" is the archive of finished to-dos. */
export type TypeFilter = '' | 'watch' | 'todo' | 'note' | 'show' | 'done'
export type Scope = 'week' | 'month' | 'all'

const typeFilters: TypeFilter[] = ['', 'watch', 'todo', 'note', 'show', 'done']

export function useFilters() {
  const type = ref<TypeFilter>('')
  const scope = useChoice<Scope>('qvl_cal_scope', ['month', 'week', 'all'])
  const cities = usePreference('qvl_cal_cities', (stored): string[] =>
    Array.isArray(stored) ? stored.filter(city => city && typeof city === 'string') : [],
  )

  const expo = useChoice('qvl_cal_expo', ['1', '0'])
  const showExpo = computed({
    get: () => expo.value === '1',
    set(on) {
      expo.value = on ? '1' : '0'
      if (!on && type.value === 'show') type.value = ''
    },
  })
  const types = computed(() => typeFilters.filter(type => showExpo.value || type !== 'show'))

  const toggleCity = (city: string) => (cities.value = toggled(cities.value, city))

  const passesShow = (city = '') => showExpo.value && (!cities.value.length || cities.value.includes(city))
  const passes = (event: WacalEvent) =>
    (event.type !== 'show' || passesShow(event.city)) &&
    (!type.value || type.value === (event.type === 'task' ? 'todo' : event.type))

  return proxyRefs({ type, types, scope, cities, showExpo, toggleCity, passes })
}
export type Filters = ReturnType<typeof useFilters>
