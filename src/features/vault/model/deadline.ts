/*
 * Turns a service record into a status with its days left, which the count of due items works on.
 * In `eta`, null stands for no deadline and 0 for today, so test for null before comparing: `null
 * <= 3` is true in JavaScript.
 */
import type { VaultItemRecord, VaultStatus } from '@/api/modules/vault'
import { t } from '@/texts'
import { daysBetween } from '@/utils/format/time'
import { parseDateOnly } from './dates'

/**
 * For the other statuses `vaultFormToPayload` sends an empty deadline.
 */
export const needsDeadline = (status: VaultStatus) => status === 'post' || status === 'tail'
export const isInProgressStatus = (status: VaultStatus) =>
  status === 'ship' || status === 'make' || needsDeadline(status)
export const isSellStatus = (status: VaultStatus) => status === 'unsold' || status === 'sold'

export interface Deadline {
  st: VaultStatus
  /** Days left, negative when overdue. */
  eta: number | null
}

/** An item in the making that has no deadline of its own takes the expected delivery. */
export function deadlineOf({ status, etaDays, making }: VaultItemRecord): Deadline {
  if (etaDays != null || status !== 'make') return { st: status, eta: etaDays ?? null }
  const delivery = parseDateOnly(making?.etaDate)
  // The service's own count comes first; without it the days are taken from the date, and a
  // missing or malformed date gives null.
  return { st: status, eta: making?.etaDays ?? (delivery && daysBetween(new Date(), delivery)) }
}

/** Overdue items count too. */
export const countDueSoonItems = (items: readonly Deadline[], days = 3): number =>
  items.filter(({ st, eta }) => isInProgressStatus(st) && eta !== null && eta <= days).length

export interface EtaBadge {
  level: 'over' | 'soon' | 'ok'
  text: string
}

export function etaBadge(days: number): EtaBadge {
  if (days < 0) return { level: 'over', text: t('vault.eta.overdue', { days: -days }) }
  if (days === 0) return { level: 'soon', text: t('vault.eta.today') }
  // With 7 days left it is still 'soon', with 8 it is 'ok'.
  return { level: days <= 7 ? 'soon' : 'ok', text: t('vault.eta.left', { days }) }
}

export const etaColors = { over: '#D27069', soon: '#B98A38', ok: '#5E9A66' }
