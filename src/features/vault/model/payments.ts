import type { Id } from '@/api/call'
import { t } from '@/texts'
import {
  buyParts,
  makeupParts,
  makingParts,
  sameId,
  type MoneyPart,
  type VaultItem,
  type VaultSale,
} from './item'
import { sumYuan, type Amount } from './money'

/** Names one amount of an item. `index` and `id` are those of a makeup entry. */
export interface PaymentRef {
  scope: 'buy' | 'making' | 'makeup'
  key: MoneyPart
  index?: number
  id?: Id
}

/** Every amount that the item costs. The making fee and the sale are not among them. */
function paymentsOf({ amounts, making, makeup }: VaultItem) {
  const payments: { ref: PaymentRef; amount: number; paid: boolean }[] = []
  for (const key of buyParts)
    payments.push({ ref: { scope: 'buy', key }, amount: amounts[key], paid: amounts[`${key}Paid`] })
  if (making)
    for (const key of makingParts)
      payments.push({ ref: { scope: 'making', key }, amount: making[key], paid: making[`${key}Paid`] })
  for (const [index, entry] of makeup.entries())
    for (const key of makeupParts) {
      const ref: PaymentRef = { scope: 'makeup', key, index, id: entry.id }
      payments.push({ ref, amount: entry[key], paid: entry[`${key}Paid`] })
    }
  return payments
}

export function vaultMoneySummary(item: VaultItem) {
  const payments = paymentsOf(item)
  const sum = (paid: boolean) => sumYuan(payments.filter(p => p.paid === paid).map(p => p.amount))
  const spent = sum(true)
  const due = sum(false)
  return { spent, due, total: sumYuan([spent, due]) }
}

export const makeupEntryTotal = (entry: Record<(typeof makeupParts)[number], Amount>) =>
  sumYuan(makeupParts.map(part => entry[part]))

/** What is left of the price; negative when the costs were higher. */
export const sellTake = ({ price, shipping, fee }: VaultSale<Amount>) => sumYuan([price, -shipping, -fee])

/** A head travels to its artist and back, so a makeup's shipping is the round trip. */
export const moneyPartLabel = (part: MoneyPart, scope?: PaymentRef['scope']) =>
  t(`vault.money.${scope === 'makeup' && part === 'shipping' ? 'roundShipping' : part}`)

export const paidLabel = (paid: boolean) => t(paid ? 'vault.money.paid' : 'vault.money.unpaid')

export interface VaultDueEntry {
  key: string
  ref: PaymentRef
  label: string
  amount: number
  source: string
}

const dueEntryKey = ({ scope, index, key }: PaymentRef) => `${scope}:${index ?? ''}:${key}`

export function vaultDueList(item: VaultItem): VaultDueEntry[] {
  function sourceOf({ scope, index }: PaymentRef) {
    if (scope !== 'makeup') return t(scope === 'buy' ? 'vault.module.buy' : 'vault.module.make')
    const { artist } = item.makeup[index!]
    return artist ? t('vault.due.sourceMakeup', { artist }) : t('vault.module.makeup')
  }
  return paymentsOf(item)
    .filter(({ paid, amount }) => !paid && amount > 0)
    .map(({ ref, amount }) => ({
      key: dueEntryKey(ref),
      ref,
      label: moneyPartLabel(ref.key, ref.scope),
      amount,
      source: sourceOf(ref),
    }))
}

/** Returns a copy. A makeup entry is found by its id first, because entries may have moved since. */
export function setVaultDuePaid(item: VaultItem, ref: PaymentRef, paid = true): VaultItem {
  const flag = { [`${ref.key}Paid`]: paid }
  if (ref.scope === 'buy') return { ...item, amounts: { ...item.amounts, ...flag } }
  if (ref.scope === 'making') return { ...item, making: item.making && { ...item.making, ...flag } }
  const target =
    item.makeup.find(({ id }) => ref.id != null && sameId(id, ref.id)) ?? item.makeup[ref.index ?? -1]
  return { ...item, makeup: item.makeup.map(entry => (entry === target ? { ...entry, ...flag } : entry)) }
}
