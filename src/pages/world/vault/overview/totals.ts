import { clamp } from '@vueuse/core'
import { countDueSoonItems } from '@/features/vault/model/deadline'
import type { VaultItem } from '@/features/vault/model/item'
import { sumYuan } from '@/features/vault/model/money'
import { vaultDueList, vaultMoneySummary } from '@/features/vault/model/payments'

function vaultSums(items: VaultItem[]) {
  const summaries = items.map(vaultMoneySummary)
  return {
    spent: sumYuan(summaries.map(({ spent }) => spent)),
    due: sumYuan(summaries.map(({ due }) => due)),
    dueCount: items.flatMap(vaultDueList).length,
  }
}

/** Without sums while details are missing, because they would be too low. */
export const vaultTotals = (items: VaultItem[]) => ({
  count: items.length,
  urgentPending: countDueSoonItems(items),
  ...(items.some(item => item.isPartial) ? undefined : vaultSums(items)),
})
export type VaultTotals = ReturnType<typeof vaultTotals>

/** One font size and width, in rpx, in which each of the texts fits. */
export function moneyMetrics(texts: string[]) {
  const weightOf = (text: string) =>
    [...text].reduce((sum, sign) => sum + ('.,'.includes(sign) ? 0.32 : 0.62), 0)
  const weight = Math.max(...texts.map(weightOf))
  const fontSize = clamp(Math.floor(176 / weight), 24, 38)
  return { fontSize, width: clamp(Math.ceil(weight * fontSize) + 6, 136, 176) }
}
