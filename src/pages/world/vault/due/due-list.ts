import { computed, proxyRefs, shallowReactive } from 'vue'
import { api } from '@/api'
import { vaultFormToPayload, vaultItemToForm } from '@/features/vault/model/form'
import { itemsOfDoll, type VaultItem } from '@/features/vault/model/item'
import { updateListedItem, vaultLists } from '@/features/vault/data/item-lists'
import { formatMoney, sumYuan } from '@/features/vault/model/money'
import { setVaultDuePaid, vaultDueList, type VaultDueEntry } from '@/features/vault/model/payments'
import { fetchVaultItem } from '@/features/vault/data/requests'
import { queueWrite } from '@/features/vault/data/write-queue'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'

/** The service only takes a whole item, so it is read afresh and sent back with one flag changed. */
async function savePaid(item: VaultItem, entry: VaultDueEntry) {
  const fresh = await fetchVaultItem(item.id)
  await api.vault.updateItem(item.id, vaultFormToPayload(vaultItemToForm(setVaultDuePaid(fresh, entry.ref))))
}

export function useDueList(dollId?: string) {
  const list = vaultLists().all.use()

  const groups = computed(() =>
    itemsOfDoll(list.data ?? [], dollId)
      .map(item => {
        const entries = vaultDueList(item)
        return { item, entries, total: sumYuan(entries.map(({ amount }) => amount)) }
      })
      .filter(({ entries }) => entries.length)
      .sort((a, b) => b.total - a.total || a.item.name.localeCompare(b.item.name)),
  )
  const count = computed(() => groups.value.flatMap(({ entries }) => entries).length)
  const total = computed(() => sumYuan(groups.value.map(group => group.total)))

  const saving = shallowReactive(new Set<string>())
  const keyOf = (item: VaultItem, entry: VaultDueEntry) => `${item.id}|${entry.key}`
  const isSaving = (item: VaultItem, entry: VaultDueEntry) => saving.has(keyOf(item, entry))

  async function markPaid(item: VaultItem, entry: VaultDueEntry) {
    if (isSaving(item, entry)) return
    const confirmed = await askConfirm({
      title: t('vault.due.markTitle'),
      content: t('vault.due.markConfirm', {
        name: item.name,
        label: entry.label,
        amount: formatMoney(entry.amount),
      }),
      confirmText: t('vault.due.markPaid'),
      tone: 'gold',
    })
    if (!confirmed) return
    saving.add(keyOf(item, entry))
    try {
      await queueWrite(() => savePaid(item, entry))
      updateListedItem(item.id, other => setVaultDuePaid(other, entry.ref))
      showToast(t('vault.due.marked'))
    } catch (error) {
      showFailure(error, t('vault.toast.saveFailed'))
    }
    saving.delete(keyOf(item, entry))
  }

  return proxyRefs({ list, groups, count, total, isSaving, markPaid })
}
