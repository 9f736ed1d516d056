import { computed, proxyRefs, reactive, ref, watch, type Ref } from 'vue'
import type { VaultStatus } from '@/api/modules/vault'
import { isSellStatus } from '@/features/vault/model/deadline'
import { deriveVaultModules, type VaultItem } from '@/features/vault/model/item'
import { statusKeys, vaultCategoryLabel } from '@/features/vault/model/options'
import { vaultMoneySummary } from '@/features/vault/model/payments'
import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'

const views = ['grid', 'list'] as const
const sorts = ['time', 'duration', 'price'] as const
const oneOf = <Value>(values: readonly Value[], value: unknown) => values.find(other => other === value)

/** An item with what filtering, sorting and its card need, worked out once. */
export interface Entry {
  key: string
  item: VaultItem
  total: number
  /** Also until the details tell, so that the card need not grow. */
  hasMoney: boolean
  searchText: string
}

const entries = new WeakMap<VaultItem, Entry>()

function entryOf(item: VaultItem): Entry {
  if (!entries.has(item)) entries.set(item, toEntry(item))
  return entries.get(item)!
}

function toEntry(item: VaultItem): Entry {
  const { name, maker, note, cat, dollNames, tags } = item
  const words = [name, maker, note, cat, ...dollNames, ...Object.entries(tags).flat()]
  return {
    key: String(item.id),
    item,
    total: vaultMoneySummary(item).total,
    hasMoney: item.isPartial || deriveVaultModules(item).some(module => module !== '出手'),
    searchText: words.join('\n').toLowerCase(),
  }
}

const comparators: Record<(typeof sorts)[number], (a: Entry, b: Entry) => number> = {
  time: () => 0,
  duration: (a, b) => (a.item.eta ?? 9999) - (b.item.eta ?? 9999),
  price: (a, b) => b.total - a.total,
}

function countBy(entries: Entry[], field: 'st' | 'cat') {
  const counts = new Map<string, number>()
  for (const { item } of entries) counts.set(item[field], (counts.get(item[field]) ?? 0) + 1)
  return counts
}

function usePreferences(startView?: string) {
  const key = `vaultOverviewPreference:${userStore.storageId()}`
  const stored = readStorage<Record<string, unknown> | null>(key)
  const preferences = reactive({
    view: oneOf(views, startView) ?? oneOf(views, stored?.view) ?? 'grid',
    sort: oneOf(sorts, stored?.sort) ?? 'time',
    filtersOpen: stored?.filtersOpen === true,
  })
  watch(preferences, () => writeStorage(key, preferences))
  return preferences
}

interface BrowseSources {
  items: Ref<VaultItem[]>
  categoryNames: Ref<string[]>
  pinnedIds: Ref<string[]>
  /** Overrides the stored view. */
  startView?: string
}

/** Which items the overview shows, and in which order. */
export function useBrowse({ items, categoryNames, pinnedIds, startView }: BrowseSources) {
  const preferences = usePreferences(startView)
  const group = ref<'have' | 'swap'>('have')
  const keyword = ref('')
  /** Stays in force when its last item, and with it its chip, has gone. */
  const stFilter = ref<VaultStatus>()
  const catFilter = ref<string>()

  watch(group, () => (stFilter.value = undefined), { flush: 'sync' })
  watch(categoryNames, names => (catFilter.value = oneOf(names, catFilter.value)))

  const all = computed(() => items.value.map(entryOf))
  const sorted = computed(() => {
    const pinned = new Set(pinnedIds.value)
    const compare = comparators[preferences.sort]
    return [...all.value].sort((a, b) => +pinned.has(b.key) - +pinned.has(a.key) || compare(a, b))
  })
  const tabs = computed(() => ({
    have: sorted.value.filter(({ item }) => !isSellStatus(item.st)),
    swap: sorted.value.filter(({ item }) => isSellStatus(item.st)),
  }))
  const grouped = computed(() => {
    const word = keyword.value.trim().toLowerCase()
    return tabs.value[group.value].filter(
      ({ item, searchText }) =>
        searchText.includes(word) || vaultCategoryLabel(item.cat).toLowerCase().includes(word),
    )
  })
  const filtered = computed(() => {
    const status = stFilter.value
    const category = catFilter.value
    return grouped.value.filter(
      ({ item }) => (!status || item.st === status) && (!category || item.cat === category),
    )
  })

  const statusChips = computed(() => {
    const counts = countBy(grouped.value, 'st')
    return statusKeys.filter(key => counts.has(key)).map(key => ({ key, count: counts.get(key)! }))
  })
  const categoryChips = computed(() => {
    const counts = countBy(grouped.value, 'cat')
    return categoryNames.value.map(name => ({ name, count: counts.get(name) ?? 0 }))
  })

  return proxyRefs({
    preferences,
    group,
    keyword,
    stFilter,
    catFilter,
    tabs,
    grouped,
    filtered,
    statusChips,
    categoryChips,
    hasActiveFilters: computed(() => !!(stFilter.value || catFilter.value)),
    cycleSort: () => (preferences.sort = sorts[(sorts.indexOf(preferences.sort) + 1) % sorts.length]),
  })
}
export type Browse = ReturnType<typeof useBrowse>
