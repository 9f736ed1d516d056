import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import type { VaultStatus } from '@/api/modules/vault'
import type { PickDate } from '@/features/vault/model/dates'
import { sameId, type VaultItem } from '@/features/vault/model/item'
import { updateListedItem, type ItemList } from '@/features/vault/data/item-lists'
import { changeVaultStatus, statusAffectsEta, withDeadline } from '@/features/vault/data/status-change'
import { queueWrite } from '@/features/vault/data/write-queue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { createOptimistic } from '@/utils/async/optimistic'

/** Changes an item's category or status from the list. */
export function useQuickEdit(list: ItemList, pickDate: PickDate) {
  const open = ref(false)
  const itemId = ref<Id>()
  const item = computed(() => list.data?.find(({ id }) => sameId(id, itemId.value)))
  const changeCategory = createOptimistic<string>()

  function show({ id }: VaultItem) {
    itemId.value = id
    open.value = true
  }

  async function settle(saving: Promise<void>, failureText: string, needsReload = false) {
    if (!(await succeeds(saving, failureText)) || needsReload) await list.load()
  }

  function setCategory(category: string) {
    const { id, cat } = item.value!
    showToast(t('vault.overview.catSwitched'))
    const saving = changeCategory(id, {
      from: cat,
      to: category,
      show: cat => updateListedItem(id, other => ({ ...other, cat })),
      save: async () => void (await queueWrite(() => api.vault.changeCategory(id, category))),
    })
    void settle(saving, t('vault.toast.saveFailed'))
  }

  function setStatus(status: VaultStatus) {
    const before = item.value!
    withDeadline(before, status, pickDate, deadline => {
      const saving = changeVaultStatus(before, status, deadline)
      void settle(saving, t('vault.overview.statusFailed'), statusAffectsEta(before, status))
    })
  }

  function onCategoryMoved(from: string, to: string) {
    list.update(other => (other.cat === from ? { ...other, cat: to } : other))
    void list.load()
  }

  return proxyRefs({ open, item, show, setCategory, setStatus, onCategoryMoved })
}
export type QuickEdit = ReturnType<typeof useQuickEdit>
