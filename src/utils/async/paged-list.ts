import { computed, proxyRefs, ref, type Ref } from 'vue'
import { readPage, type Listed } from '@/api/call'
import { onPageStale } from '@/shell/pages'
import { userStore } from '@/store/user'
import { useLoader } from './loader'

export interface ListPage<Item> {
  items: Item[]
  /** Without it, a short page ends the list. */
  total?: number
  /** Overrides what `total` and the page's length say. */
  hasMore?: boolean
}

export function toListPage<Item>(data: Listed<Item>): ListPage<Item> {
  const { list, total } = readPage(data)
  return { items: list, total }
}

interface PagedListOptions<Item> {
  /** Identifies a row; one that arrives a second time is dropped. */
  key: (item: Item) => string | number
  pageSize?: number
}

/** Whether the service has more rows after this page. */
function hasNextPage({ items, total, hasMore }: ListPage<unknown>, page: number, pageSize: number): boolean {
  if (items.length > pageSize) return false // the service does not page and has sent all
  if (hasMore !== undefined) return hasMore
  if (total === undefined) return items.length === pageSize
  return items.length > 0 && page * pageSize < total
}

export type PagedListState<Item> = ReturnType<typeof usePagedList<Item>>

/** A list that is loaded page by page, counted from 1. Start it with `reload()`; `PagedList.vue` shows it. */
export function usePagedList<Item>(
  request: (page: number, pageSize: number) => Promise<ListPage<Item>>,
  { key, pageSize = 20 }: PagedListOptions<Item>,
) {
  const items = ref([]) as Ref<Item[]>
  const total = ref<number>()
  const hasMore = ref(false)
  /** The first page has arrived. */
  const loaded = ref(false)
  /** The latest request is for a first page that replaces the rows. */
  const replaces = ref(true)
  /** The number of the page that arrived last. */
  const lastPage = ref(0)
  let requestedPage = 1
  /** A visitor's rows are others than a user's. */
  let isOfVisitor = false
  /** How many of the service's rows lie before the next unseen one. */
  let offset = 0
  /** Removed while a request was running, whose response may still contain them. */
  const removed = new Set<string | number>()

  const loader = useLoader((page: number) => request(page, pageSize), { onData: addPage })

  function addPage(response: ListPage<Item>) {
    const page = requestedPage
    const kept = replaces.value ? [] : items.value
    const seen = new Set([...kept.map(key), ...removed])
    const added = response.items.filter(item => !seen.has(key(item)) && seen.add(key(item)))
    items.value = [...kept, ...added]
    total.value = response.total
    lastPage.value = page
    offset = Math.max(0, page * pageSize - removed.size)
    hasMore.value = hasNextPage(response, page, pageSize)
    loaded.value = true
  }

  function load(page: number, replace: boolean) {
    requestedPage = page
    replaces.value = replace
    isOfVisitor = !userStore.isLoggedIn()
    removed.clear()
    return loader.load(page)
  }

  /** Loads the first page again; the rows stay until it arrives, and also if it fails. */
  const refresh = () => load(1, true)
  const loadNextPage = () => load(Math.floor(offset / pageSize) + 1, false)

  const isHeld = (item: Item) => items.value.some(other => key(other) === key(item))

  /** New rows go in front and known ones are replaced in place; further pages stay. */
  function merge(received: Item[]) {
    // Unknown rows after the last known one are old: they moved up after a deletion and come with the next page.
    const end = received.findLastIndex(isHeld) + 1 || received.length
    const added = received.slice(0, end).filter(item => !isHeld(item))
    items.value = [...added, ...items.value.map(row => received.find(item => key(item) === key(row)) ?? row)]
  }

  /** Changes when the list starts over, perhaps with another filter. */
  let start = {}

  /** Loads the first page and merges it, so that the reader keeps the place. A failure changes nothing. */
  async function update() {
    if (!loaded.value) return
    if (isOfVisitor && userStore.isLoggedIn()) return refresh()
    const began = start
    const before = new Set(items.value.map(key))
    const response = await request(1, pageSize).catch(() => undefined)
    // A row that was removed during the request must not come back.
    if (response && began === start)
      merge(response.items.filter(item => isHeld(item) || !before.has(key(item))))
  }
  onPageStale(update)

  /** Empties the list and drops the running request. */
  function clear() {
    start = {}
    loader.cancel()
    loader.failed = loaded.value = hasMore.value = false
    items.value = []
    total.value = undefined
  }

  return proxyRefs({
    items,
    total,
    lastPage,
    pageSize,
    hasMore,
    loaded,
    loading: computed(() => loader.loading),
    /** Which request failed last: the one for the first page or for a further one. */
    failed: computed(() => loader.failed && (replaces.value ? ('first' as const) : ('more' as const))),
    error: computed(() => loader.error),
    key,
    refresh,
    merge,
    update,
    clear,
    /** Starts over with an empty list, as after a change of filter. */
    reload() {
      clear()
      return refresh()
    },
    /** After a failure: loads the same page again. */
    retry: loader.retry,
    /** Loads the next page; after a failure, the same page again. */
    async loadMore() {
      if (hasMore.value && !loader.loading) await loadNextPage()
    },
    /** Removes a row that the service has deleted, so that the next page skips none of the rows that moved up. */
    remove(item: Item) {
      const index = items.value.findIndex(other => key(other) === key(item))
      if (index < 0) return
      items.value.splice(index, 1)
      removed.add(key(item))
      offset = Math.max(0, offset - 1)
      if (total.value) total.value--
      if (loader.loading && !replaces.value) void loadNextPage() // the running request may start one row too late
    },
  })
}
