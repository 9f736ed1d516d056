import { computed, onMounted, onScopeDispose, onUnmounted, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { ApiError, isLoginMissing, isMissing, isRefusal } from '@/api/errors'
import type { VaultItemPayload, VaultItemRecord } from '@/api/modules/vault'
import { onAppEvent } from '@/shell/events'
import { onPageRefresh, useOnScreen } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { daysBetween } from '@/utils/format/time'
import { parseDateOnly } from '../model/dates'
import { needsDeadline } from '../model/deadline'
import { normalizeVaultItem, sameId, type VaultItem } from '../model/item'
import { vaultLoads } from './loaders'
import { fetchVaultItem } from './requests'
import { readAfterWrites } from './write-queue'

/** Few enough that scrolling stays smooth, and that pictures and taps need not wait long. */
const batchSize = 6
const retryMs = 10_000
/** Each item's details are a request, so the more items there are, the less often all of them are read anew. */
const renewalMsPerItem = 2000

/** Rejects without an answer. When the service refuses an item's details, what is known stays. */
const fetchDetails = (entry: VaultItem) =>
  fetchVaultItem(entry.id).catch((error: unknown): VaultItem => {
    if (error instanceof ApiError && !isRefusal(error)) throw error
    return isMissing(error) ? { ...entry, isPartial: false } : { ...entry, detailsFailed: true } // missing = just deleted
  })

/**
 * A list that all its pages share. The service's entries are shown at once; their details follow, a few at a time, and
 * are kept until the entry changes. They also count days, and another device may change them alone, so they are read
 * anew on another day and when the app has returned, in a large vault at first only those of the items in view; meanwhile
 * the old ones stay on show.
 */
function createItemList(
  request: () => Promise<{ data: VaultItemRecord[] }>,
  lacksDetails: (entry: VaultItem) => boolean,
) {
  const items = shallowRef<VaultItem[]>()
  /** The entry that each item was read from, by id. */
  const sources = new Map<string, string>()
  /** The round in which an item's details were last answered for. A new round reads those of the items in view anew. */
  const rounds = new Map<Id, number>()
  let round = 0
  /** The latest round that reads all details anew, and when it began. */
  let fullRound = 0
  let fullRoundAt = 0
  let day = ''
  /** The rendered items. */
  const rows = new Set<{ id: Id; isOnScreen: () => boolean }>()
  /** Why the loading of details has stopped. It is tried again after a while, and by the next load. */
  const detailsError = shallowRef<unknown>()
  let retry: ReturnType<typeof setTimeout>
  let pageCount = 0

  /** The next load reads the changed items anew, whatever has become of the change. */
  function update(change: (item: VaultItem) => VaultItem) {
    items.value = items.value?.map(item => {
      const changed = change(item)
      if (changed !== item) sources.delete(String(item.id))
      return changed
    })
  }

  /** Takes items with all their details. */
  function addDetails(loaded: Map<string, VaultItem>) {
    items.value = items.value?.map(item => {
      const read = loaded.get(String(item.id))
      if (!read) return item
      rounds.set(read.id, round)
      return read
    })
  }

  function startFullRound() {
    fullRound = ++round
    fullRoundAt = Date.now()
  }

  /** The items whose details come next: those in view first. */
  function nextBatch() {
    if (!pageCount) return []
    const onScreen = new Set([...rows].filter(row => row.isOnScreen()).map(({ id }) => id))
    function needsReading({ id, isPartial }: VaultItem) {
      const readIn = rounds.get(id)
      if (readIn === undefined) return isPartial
      return readIn < (onScreen.has(id) ? round : fullRound)
    }
    return items
      .value!.filter(needsReading)
      .sort((a, b) => Number(onScreen.has(b.id)) - Number(onScreen.has(a.id)))
      .slice(0, batchSize)
  }

  const loadDetails = exclusive(async () => {
    clearTimeout(retry)
    let failure = ''
    try {
      for (let batch = nextBatch(); batch.length; batch = nextBatch()) {
        const loaded = await readAfterWrites(() => Promise.all(batch.map(fetchDetails)))
        addDetails(new Map(batch.map(({ id }, index) => [String(id), loaded[index]])))
        detailsError.value = undefined
        if (loaded.some(item => item.detailsFailed)) failure = t('vault.toast.detailsFailed')
      }
    } catch (error) {
      if (!detailsError.value) failure = t('vault.toast.loadFailed')
      detailsError.value = error
      if (!isLoginMissing(error)) retry = setTimeout(loadDetails, retryMs)
    }
    if (failure && pageCount) showToast(failure)
  })

  function show(records: VaultItemRecord[]) {
    const known = new Map(items.value?.map(item => [String(item.id), item]))
    const today = new Date().toDateString()
    if (day !== today) startFullRound()
    day = today
    items.value = records.map(record => {
      const id = String(record.id)
      const source = JSON.stringify(record)
      const old = known.get(id)
      if (old && sources.get(id) === source) {
        if (!old.detailsFailed) return old
        rounds.set(old.id, 0)
        return { ...old, detailsFailed: false }
      }
      sources.set(id, source)
      rounds.delete(record.id)
      const entry = normalizeVaultItem(record)
      return { ...entry, isPartial: lacksDetails(entry) }
    })
    detailsError.value = undefined
    void loadDetails()
  }

  return {
    items,
    update,
    /** Has the details read anew, which may have changed on another device. */
    expire() {
      const pause = renewalMsPerItem * (items.value?.length ?? 0)
      if (Date.now() - fullRoundAt > pause) startFullRound()
      else round++
    },
    add: (item: VaultItem) => void (items.value = items.value && [item, ...items.value]),
    remove: (id: Id) => void (items.value = items.value?.filter(item => !sameId(item.id, id))),
    /** Takes an item that a page has read. */
    keep: (item: VaultItem) => addDetails(new Map([[String(item.id), item]])),
    /** For a rendered item: those on screen have their details loaded first. */
    prefer(id: Id) {
      const row = { id, isOnScreen: useOnScreen() }
      onMounted(() => {
        rows.add(row)
        if (!detailsError.value) void loadDetails()
      })
      onUnmounted(() => rows.delete(row))
    },
    /** For a page. It loads whenever the page shows. */
    use() {
      pageCount++
      onScopeDispose(() => pageCount--)
      const loader = useLoader(() => readAfterWrites(request), {
        onData({ data }) {
          vaultLoads.value++
          show(data)
        },
        onError() {
          // Without data the page itself says so, and a toast would cover its retry button.
          if (items.value) showToast(t('vault.toast.loadFailed'), { icon: 'error' })
        },
      })
      onPageRefresh(loader.load)
      return proxyRefs({
        data: items,
        /** All details are known, so sums are right. */
        isComplete: computed(() => !!items.value && !items.value.some(item => item.isPartial)),
        failed: computed(
          () => loader.failed || !!detailsError.value || !!items.value?.some(item => item.detailsFailed),
        ),
        error: computed(() => loader.error ?? detailsError.value),
        load: () => loader.load(),
        /** Loads the details anew too. */
        reload() {
          startFullRound()
          return loader.load()
        },
        update,
      })
    },
  }
}
export type ItemList = ReturnType<ReturnType<typeof createItemList>['use']>

const createLists = () => ({
  all: createItemList(api.vault.items, () => true),
  /** Its entries lack only the expected delivery of an item in the making. */
  todo: createItemList(api.vault.todo, ({ st, eta }) => st === 'make' && eta === null),
})
let lists = createLists()
let owner = userStore.loginNumber()

/** The signed-in user's lists. */
export function vaultLists() {
  if (owner !== userStore.loginNumber()) {
    owner = userStore.loginNumber()
    lists = createLists()
  }
  return lists
}

/** Time to change something on another device. Each item is a request, so a glance at another app costs none. */
const awayMs = 60_000
let leftAt = 0
onAppEvent('app:hide', () => (leftAt = Date.now()))
onAppEvent('app:show', () => {
  if (Date.now() - leftAt > awayMs) for (const list of Object.values(lists)) list.expire()
})

/** Shows a change of one item in every list, before the service has listed it. */
export function updateListedItem(id: Id, change: (item: VaultItem) => VaultItem) {
  for (const list of Object.values(vaultLists()))
    list.update(item => (sameId(item.id, id) ? change(item) : item))
}

export function showSavedItem(id: Id, payload: VaultItemPayload) {
  const { all } = vaultLists()
  const dolls = all.items.value?.filter(doll => payload.dollIds.some(id => sameId(id, doll.id)))
  const deadline = needsDeadline(payload.status) && parseDateOnly(payload.etaDate)
  const etaDays = deadline ? daysBetween(new Date(), deadline) : null
  const saved = normalizeVaultItem({ ...payload, id, dolls, etaDays })
  if (all.items.value?.some(item => sameId(item.id, id))) updateListedItem(id, () => saved)
  else all.add(saved)
}

export const hideDeletedItem = (id: Id) => Object.values(vaultLists()).forEach(list => list.remove(id))
