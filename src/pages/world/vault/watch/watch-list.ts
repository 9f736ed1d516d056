import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { useVaultLoader } from '@/features/vault/data/loaders'
import {
  normalizeWatchItem,
  watchPayload,
  type WatchForm,
  type WatchItem,
} from '@/features/vault/model/watch'
import { queueWrite } from '@/features/vault/data/write-queue'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { useOpenPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { mergeEdits } from '@/utils/app/edits'
import { succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useTimer } from '@/utils/async/timer'
import { createOnce, ensureDeleted, sendOnce } from '@/utils/async/write'

const fetchWatchList = async () => (await api.vault.watchlist()).data.map(normalizeWatchItem)

export function useWatchList() {
  const openPage = useOpenPage()
  const loader = useVaultLoader(fetchWatchList)
  const stateSheetOpen = ref(false)
  const stateSheetEntry = shallowRef<WatchItem>()
  const openItemLater = useTimer()

  /** Sends one change at a time behind the loading mask. True when it succeeded. */
  const write = exclusive(
    async (
      request: () => Promise<unknown>,
      done: string,
      failed: string,
      title?: string,
    ): Promise<boolean> => {
      const saving = withLoading(title ?? t('vault.toast.saving'), queueWrite(request))
      if (!(await succeeds(saving, failed))) return false
      stateSheetOpen.value = false
      showToast(done, { icon: 'success' })
      void loader.load()
      return true
    },
  )

  const create = createOnce({
    send: api.vault.createWatch,
    list: fetchWatchList,
    isAlike: (entry, { name }) => entry.name.trim() === name.trim(),
  })
  /** Returns the id of the new vault item, if the service names it. */
  const takeIntoVault = sendOnce({
    send: async (id: Id) => (await api.vault.importWatch(id)).data,
    find: async id => (await fetchWatchList()).find(entry => entry.id === id)?.itemId ?? undefined,
  })

  /** Does not wait for the reload, which may fail: the entry could be imported again. */
  function patch(id: Id, fields: Partial<WatchItem>) {
    loader.set(loader.data!.map(entry => (entry.id === id ? { ...entry, ...fields } : entry)))
  }

  async function update(entry: WatchItem, form: WatchForm) {
    const list = await fetchWatchList()
    loader.set(list) // even if nothing is saved in the end
    const latest = list.find(({ id }) => id === entry.id) ?? entry
    const payload = watchPayload(await mergeEdits<WatchForm>(entry, form, latest))
    await api.vault.updateWatch(entry.id, payload)
    patch(entry.id, payload)
  }

  /** True when it was saved. Without the entry that was edited, it is new. */
  async function save(form: WatchForm, entry?: WatchItem): Promise<boolean> {
    const request = async () => void (await (entry ? update(entry, form) : create(watchPayload(form))))
    return !!(await write(request, t('vault.watch.added'), t('vault.toast.saveFailed')))
  }

  function showStates(entry: WatchItem) {
    stateSheetEntry.value = entry
    stateSheetOpen.value = true
  }

  async function saveState(entry: WatchItem, state: string) {
    if (state === entry.state) return void (stateSheetOpen.value = false)
    const request = () => update(entry, { ...entry, state })
    await write(request, t('vault.watch.stateUpdated'), t('vault.toast.opFailed'))
  }

  async function drop({ id, name }: WatchItem) {
    const content = t('vault.watch.dropConfirm', { name })
    if (!(await askConfirm({ title: t('vault.watch.drop'), content, tone: 'danger' }))) return
    const request = () => ensureDeleted(() => api.vault.deleteWatch(id))
    if (await write(request, t('vault.watch.dropped'), t('vault.toast.opFailed')))
      loader.set(loader.data!.filter(entry => entry.id !== id))
  }

  const openItem = (id: Id | null) => void (id && openPage('pages/world/vault/item/index', { id }))

  async function importOrView(entry: WatchItem) {
    if (entry.instock) return openItem(entry.itemId)
    let itemId: Id | null = null
    async function request() {
      itemId = await takeIntoVault(entry.id)
      patch(entry.id, { instock: true, itemId })
    }
    const texts = [
      t('vault.watch.inStock'),
      t('vault.watch.importFailed'),
      t('vault.watch.importing'),
    ] as const
    if (await write(request, ...texts)) openItemLater.start(600, () => openItem(itemId))
  }

  return proxyRefs({
    loader,
    ongoing: computed(() => loader.data?.filter(({ done }) => !done) ?? []),
    finished: computed(() => loader.data?.filter(({ done }) => done) ?? []),
    stateSheetOpen,
    stateSheetEntry,
    save,
    showStates,
    saveState,
    drop,
    importOrView,
  })
}
