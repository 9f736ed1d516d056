import { etaColors } from '@/features/vault/model/deadline'
import type { VaultItem } from '@/features/vault/model/item'
import { vaultStatuses, vaultStatusLabel } from '@/features/vault/model/options'
import { t } from '@/texts'

function groupOf({ eta, st }: VaultItem) {
  if (eta === null || eta > 7) return st
  return eta < 0 ? 'over' : 'soon'
}

/** By urgency first, then by status; within a group the nearest deadline leads. */
export function groupTodoItems(pending: VaultItem[]) {
  const sorted = [...pending].sort((a, b) => (a.eta ?? 999_999) - (b.eta ?? 999_999))
  return [
    { key: 'over', head: t('vault.todo.groupOverdue'), color: etaColors.over },
    { key: 'soon', head: t('vault.todo.group7days'), color: etaColors.soon },
    ...(['tail', 'post', 'make', 'ship'] as const).map(key => ({
      key,
      head: vaultStatusLabel(key),
      color: vaultStatuses[key].color,
    })),
  ]
    .map(group => ({ ...group, items: sorted.filter(item => groupOf(item) === group.key) }))
    .filter(({ items }) => items.length)
}
