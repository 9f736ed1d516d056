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
import { onPageHide, openPage, topPage, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { useTimer } from '@/utils/async/timer'

export function useWatchList() {
  const page = usePage()
  const loader = useVaultLoader(async () => (await api.vault.watchlist()).data.map(normalizeWatchItem))
  const stateSheetOpen = ref(false)
  const stateSheetEntry = shallowRef<WatchItem>()
  const openItemLater = useTimer()
  onPageHide(openItemLater.cancel)

  /** Sends one change at a time behind the loading mask. Returns the response, or undefined when it failed. */
  const write = exclusive(
    async <Reply>(
      request: () => Promise<Reply>,
      done: string,
      failed: string,
      title = t('vault.toast.saving'),
    ) => {
      try {
        const reply = await withLoading(title, queueWrite(request))
        stateSheetOpen.value = false
        showToast(done, { icon: 'success' })
        void loader.load()
        return reply
      } catch {
        showToast(failed, { icon: 'error' })
      }
    },
  )

  /** Does not wait for the reload: the next change would send the old entry back, or import it again. */
  function patch(id: Id, fields: Partial<WatchItem>) {
    loader.set(loader.data!.map(entry => (entry.id === id ? { ...entry, ...fields } : entry)))
  }

  async function update(id: Id, form: WatchForm) {
    const payload = watchPayload(form)
    const reply = await api.vault.updateWatch(id, payload)
    patch(id, payload)
    return reply
  }

  /** True when it was saved. Without an id the entry is new. */
  async function save(form: WatchForm, id?: Id): Promise<boolean> {
    const request = async () =>
      id === undefined ? api.vault.createWatch(watchPayload(form)) : update(id, form)
    return !!(await write(request, t('vault.watch.added'), t('vault.toast.saveFailed')))
  }

  function showStates(entry: WatchItem) {
    stateSheetEntry.value = entry
    stateSheetOpen.value = true
  }

  async function saveState(entry: WatchItem, state: string) {
    if (state === entry.state) return void (stateSheetOpen.value = false)
    const request = () => update(entry.id, { ...entry, state })
    await write(request, t('vault.watch.stateUpdated'), t('vault.toast.opFailed'))
  }

  async function drop({ id, name }: WatchItem) {
    const content = t('vault.watch.dropConfirm', { name })
    if (!(await askConfirm({ title: t('vault.watch.drop'), content, tone: 'danger' }))) return
    if (await write(() => api.vault.deleteWatch(id), t('vault.watch.dropped'), t('vault.toast.opFailed')))
      loader.set(loader.data!.filter(entry => entry.id !== id))
  }

  const openItem = (id: Id | null) => void (id && openPage('pages/world/vault/item/index', { id }))

  async function importOrView(entry: WatchItem) {
    if (entry.instock) return openItem(entry.itemId)
    const request = () => api.vault.importWatch(entry.id)
    const reply = await write(
      request,
      t('vault.watch.inStock'),
      t('vault.watch.importFailed'),
      t('vault.watch.importing'),
    )
    if (!reply) return
    patch(entry.id, { instock: true, itemId: reply.data })
    if (page === topPage()) openItemLater.start(600, () => openItem(reply.data))
  }

  return proxyRefs({
    loader,
    ongoing: computed(() => loader.data?.filter(({ done }) => !done) ?? []),
    finished: computed(() => loader.data?.filter(({ done }) => done) ?? []),
    ...{ stateSheetOpen, stateSheetEntry, save, showStates, saveState, drop, importOrView },
  })
}
