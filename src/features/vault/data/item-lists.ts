import { computed, onMounted, onScopeDispose, onUnmounted, proxyRefs, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { ApiError, isMissing, isRefusal } from '@/api/errors'
import { inBackground } from '@/api/login'
import type { VaultItemPayload, VaultItemRecord } from '@/api/modules/vault'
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

/** Rejects without an answer. When the service refuses an item's details, what is known has to do. */
const fetchDetails = (entry: VaultItem) =>
  inBackground(() => fetchVaultItem(entry.id)).catch((error: unknown) => {
    if (error instanceof ApiError && !isRefusal(error)) throw error
    return { ...entry, isPartial: false, detailsFailed: !isMissing(error) } // missing = just deleted
  })

/**
 * A list that all its pages share. The service's entries are shown at once; their details follow, a few at a time, and
 * are kept until the entry changes, or the day, because they count days.
 */
function createItemList(
  request: () => Promise<{ data: VaultItemRecord[] }>,
  lacksDetails: (entry: VaultItem) => boolean,
) {
  const items = shallowRef<VaultItem[]>()
  /** The entry that each item was read from, by id. */
  const sources = new Map<string, string>()
  /** Items whose details are shown until they have been loaded anew. */
  const outdated = new Set<Id>()
  const onScreen = new Set<Id>()
  /** Why the loading of details has stopped; the next load resumes it. */
  const detailsError = shallowRef<unknown>()
  let pageCount = 0

  /** The next load reads the changed items anew, whatever has become of the change. */
  function update(change: (item: VaultItem) => VaultItem) {
    items.value = items.value?.map(item => {
      const changed = change(item)
      if (changed !== item) sources.delete(String(item.id))
      return changed
    })
  }

  function nextBatch() {
    const wanted = pageCount ? items.value!.filter(item => item.isPartial || outdated.has(item.id)) : []
    return wanted.sort((a, b) => +onScreen.has(b.id) - +onScreen.has(a.id)).slice(0, batchSize)
  }

  const loadDetails = exclusive(async () => {
    let failure = ''
    try {
      for (let batch = nextBatch(); batch.length; batch = nextBatch()) {
        const loaded = await readAfterWrites(() => Promise.all(batch.map(fetchDetails)))
        const detailed = new Map(batch.map(({ id }, index) => [id, loaded[index]]))
        batch.forEach(({ id }) => outdated.delete(id))
        items.value = items.value!.map(item => detailed.get(item.id) ?? item)
        if (loaded.some(item => item.detailsFailed)) failure = t('vault.toast.detailsFailed')
      }
    } catch (error) {
      detailsError.value = error
      failure = t('vault.toast.loadFailed')
    }
    if (failure && pageCount) showToast(failure)
  })

  function show(records: VaultItemRecord[]) {
    const known = new Map(items.value?.map(item => [String(item.id), item]))
    const today = new Date().toDateString()
    items.value = records.map(record => {
      const [id, source] = [String(record.id), today + JSON.stringify(record)]
      const old = known.get(id)
      if (old && sources.get(id) === source) {
        if (old.detailsFailed) outdated.add(old.id)
        return old
      }
      sources.set(id, source)
      const entry = normalizeVaultItem(record)
      return { ...entry, isPartial: lacksDetails(entry) }
    })
    detailsError.value = undefined
    void loadDetails()
  }

  return {
    items,
    update,
    add: (item: VaultItem) => void (items.value = items.value && [item, ...items.value]),
    remove: (id: Id) => void (items.value = items.value?.filter(item => !sameId(item.id, id))),
    /** Has the details of an item in view loaded before others. */
    prefer(id: Id) {
      onMounted(() => onScreen.add(id))
      onUnmounted(() => onScreen.delete(id))
    },
    /** For a page. Load it whenever the page shows. */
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
      return proxyRefs({
        data: items,
        /** All details are known, so sums are right. */
        isComplete: computed(() => !!items.value && !items.value.some(item => item.isPartial)),
        failed: computed(() => loader.failed || !!detailsError.value),
        error: computed(() => loader.error ?? detailsError.value),
        load: () => loader.load(),
        /** Loads the details anew too, which may have changed on another device. */
        reload() {
          items.value?.forEach(({ id }) => outdated.add(id))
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
let owner = userStore.userCount()

/** The signed-in user's lists. */
export function vaultLists() {
  if (owner !== userStore.userCount()) {
    owner = userStore.userCount()
    lists = createLists()
  }
  return lists
}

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
