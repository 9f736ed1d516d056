import { api } from '@/api'
import type { VaultStatus } from '@/api/modules/vault'
import { t } from '@/texts'
import { createOptimistic } from '@/utils/async/optimistic'
import type { PickDate } from '../model/dates'
import { needsDeadline } from '../model/deadline'
import type { VaultItem } from '../model/item'
import { updateListedItem } from './item-lists'
import { queueWrite } from './write-queue'

type StatusFields = Pick<VaultItem, 'st' | 'etaDate' | 'dollIds'>
const change = createOptimistic<StatusFields>()

/**
 * Shows the new status at once, in the lists and by `show`, and saves it. Rejects, with the old status shown again, when
 * that fails.
 */
export function changeVaultStatus(
  { id, st, etaDate, dollIds }: VaultItem,
  status: VaultStatus,
  deadline: string,
  show?: (fields: StatusFields) => void,
) {
  return change(String(id), {
    from: { st, etaDate, dollIds },
    to: { st: status, etaDate: deadline, dollIds: status === 'sold' ? [] : dollIds },
    show(fields) {
      updateListedItem(id, item => ({ ...item, ...fields }))
      show?.(fields)
    },
    save: async () => void (await queueWrite(() => api.vault.changeStatus(id, status, deadline))),
  })
}

/** The service counts the days left, so such a change needs a reload. */
export const statusAffectsEta = (item: VaultItem, status: VaultStatus) =>
  item.eta !== null || needsDeadline(item.st) || needsDeadline(status) || (status === 'make' && !!item.making)

/** Asks for the deadline first when the status needs one. */
export function withDeadline(
  item: VaultItem,
  status: VaultStatus,
  pickDate: PickDate,
  apply: (deadline: string) => void,
) {
  if (needsDeadline(status))
    pickDate({ title: t('vault.form.deadline'), current: item.etaDate, onPick: apply })
  else apply('')
}
