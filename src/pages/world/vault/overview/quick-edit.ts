import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { VaultStatus } from '@/api/modules/vault'
import type { PickDate } from '@/features/vault/model/dates'
import { sameId, type VaultItem } from '@/features/vault/model/item'
import type { VaultLoader } from '@/features/vault/data/loaders'
import { changeVaultStatus, statusAffectsEta, withDeadline } from '@/features/vault/data/status-change'
import { queueWrite } from '@/features/vault/data/write-queue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { createOptimistic } from '@/utils/async/optimistic'

/** Changes an item's category or status from the list. */
export function useQuickEdit(loader: VaultLoader<VaultItem[]>, pickDate: PickDate) {
  const open = ref(false)
  const itemId = ref<Id>()
  const item = computed(() => loader.data?.find(({ id }) => sameId(id, itemId.value)))
  const changeCategory = createOptimistic<string>()

  function show({ id }: VaultItem) {
    itemId.value = id
    open.value = true
  }

  function patch(id: Id, fields: Partial<VaultItem>) {
    loader.set(loader.data!.map(other => (sameId(other.id, id) ? { ...other, ...fields } : other)))
  }

  async function settle(saving: Promise<void>, failureText: string, needsReload = false) {
    try {
      await saving
      if (!needsReload) return
    } catch {
      showToast(failureText, { icon: 'error' })
    }
    await loader.load()
  }

  function setCategory(category: string) {
    const { id, cat } = item.value!
    showToast(t('vault.overview.catSwitched'))
    const saving = changeCategory(id, {
      from: cat,
      to: category,
      show: cat => patch(id, { cat }),
      save: async () => void (await queueWrite(() => api.vault.changeCategory(id, category))),
    })
    void settle(saving, t('vault.toast.saveFailed'))
  }

  function setStatus(status: VaultStatus) {
    const before = item.value!
    withDeadline(before, status, pickDate, deadline => {
      const saving = changeVaultStatus(before, status, deadline, fields => patch(before.id, fields))
      void settle(saving, t('vault.overview.statusFailed'), statusAffectsEta(before, status))
    })
  }

  function onCategoryMoved(from: string, to: string) {
    if (loader.data)
      loader.set(loader.data.map(other => (other.cat === from ? { ...other, cat: to } : other)))
    void loader.load()
  }

  return proxyRefs({ open, item, show, setCategory, setStatus, onCategoryMoved })
}
export type QuickEdit = ReturnType<typeof useQuickEdit>
