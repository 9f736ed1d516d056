import { api } from '@/api'
import type { Id } from '@/api/call'
import type { VaultStatus } from '@/api/modules/vault'
import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { createOptimistic } from '@/utils/async/optimistic'
import { readList } from '@/utils/format/values'
import type { PickDate } from '../model/dates'
import { needsDeadline } from '../model/deadline'
import type { VaultItem } from '../model/item'
import { updateListedItem } from './item-lists'
import { changeVaultItem } from './requests'
import { queueWrite } from './write-queue'

type StatusFields = Pick<VaultItem, 'st' | 'etaDate' | 'dollIds'>
const change = createOptimistic<StatusFields>()

/** The items that were marked as sold on this device, the latest first, with the dolls that the service then unlinks. */
const soldItemsKey = () => `vaultSoldItems:${userStore.storageId()}`

/**
 * Shows the new status at once, in the lists and by `show`, and saves it. Rejects, with the old status shown again, when
 * that fails. An item that was marked as sold by mistake gets its dolls back with the next status.
 */
export function changeVaultStatus(
  { id, st, etaDate, dollIds }: VaultItem,
  status: VaultStatus,
  deadline: string,
  show?: (fields: StatusFields) => void,
) {
  const key = String(id)
  const sold = readList(readStorage<{ id: string; owners: Id[] }[]>(soldItemsKey()))
  const owners = st === 'sold' ? (sold.find(item => item.id === key)?.owners ?? []) : dollIds
  if (status === 'sold') writeStorage(soldItemsKey(), [{ id: key, owners }, ...sold].slice(0, 20))
  const to = { st: status, etaDate: deadline, dollIds: status === 'sold' ? [] : owners }
  return change(key, {
    from: { st, etaDate, dollIds },
    to,
    show(fields) {
      updateListedItem(id, item => ({ ...item, ...fields }))
      show?.(fields)
    },
    save: () =>
      queueWrite(async () => {
        if (st === 'sold' && to.dollIds.length) await changeVaultItem(id, item => ({ ...item, ...to }))
        else await api.vault.changeStatus(id, status, deadline)
      }),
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
