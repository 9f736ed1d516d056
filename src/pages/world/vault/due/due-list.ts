import { computed, proxyRefs, shallowReactive, shallowRef, watch } from 'vue'
import type { Id } from '@/api/call'
import { itemsOfDoll, type VaultItem } from '@/features/vault/model/item'
import { updateListedItem, vaultLists } from '@/features/vault/data/item-lists'
import { formatMoney, sumYuan } from '@/features/vault/model/money'
import { setVaultDuePaid, vaultDueList, type VaultDueEntry } from '@/features/vault/model/payments'
import { changeVaultItem } from '@/features/vault/data/requests'
import { queueWrite } from '@/features/vault/data/write-queue'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'

export function useDueList(dollId?: string) {
  const list = vaultLists().all.use()
  /** Where each item stands, so that a payment or a late detail does not move the rows under the user's finger. */
  const places = shallowRef(new Map<Id, number>())
  const resetOrder = () => void (places.value = new Map())
  // Only then are all totals known.
  watch(
    () => list.isComplete,
    isComplete => isComplete && resetOrder(),
  )

  const groups = computed(() => {
    const owing = itemsOfDoll(list.data ?? [], dollId)
      .map(item => {
        const entries = vaultDueList(item)
        return { item, entries, total: sumYuan(entries.map(({ amount }) => amount)) }
      })
      .filter(({ entries }) => entries.length)
      .sort((a, b) => b.total - a.total || a.item.name.localeCompare(b.item.name))
    const { value: known } = places
    for (const { item } of owing) if (!known.has(item.id)) known.set(item.id, known.size)
    return owing.sort((a, b) => known.get(a.item.id)! - known.get(b.item.id)!)
  })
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
      await queueWrite(() => changeVaultItem(item.id, fresh => setVaultDuePaid(fresh, entry.ref)))
      updateListedItem(item.id, other => setVaultDuePaid(other, entry.ref))
      showToast(t('vault.due.marked'))
    } catch (error) {
      showFailure(error, t('vault.toast.saveFailed'))
    }
    saving.delete(keyOf(item, entry))
  }

  return proxyRefs({ list, groups, count, total, isSaving, resetOrder, markPaid })
}
export type DueList = ReturnType<typeof useDueList>
export type DueGroup = DueList['groups'][number]
