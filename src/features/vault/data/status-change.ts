import { api } from '@/api'
import type { Id } from '@/api/call'
import type { VaultStatus } from '@/api/modules/vault'
import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { createOptimistic } from '@/utils/async/optimistic'
import { readList } from '@/utils/format/values'
import { toDateText, type PickDate } from '../model/dates'
import { needsDeadline } from '../model/deadline'
import type { VaultItem } from '../model/item'
import { updateListedItem } from './item-lists'
import { changeVaultItem } from './requests'
import { queueWrite } from './write-queue'

type StatusFields = Pick<VaultItem, 'st' | 'etaDate' | 'dollIds'>
const change = createOptimistic<StatusFields>()

/** What its status may have taken from an item. */
type LostFields = Pick<VaultItem, 'etaDate' | 'dollIds'>

/** Kept on this device, for when a status was a mistake; the latest first. */
const lostFieldsKey = () => `vaultLostFields:${userStore.storageId()}`
const allLostFields = () => readList(readStorage<(LostFields & { id: string })[]>(lostFieldsKey()))

export function keepLostFields(id: Id, { etaDate, dollIds }: LostFields) {
  const key = String(id)
  const others = allLostFields().filter(item => item.id !== key)
  writeStorage(lostFieldsKey(), [{ id: key, etaDate, dollIds }, ...others].slice(0, 50))
}

/** Returns the item's deadline and dolls or, if its status has none, those from before, without a deadline that is over. */
export function recallLostFields({ id, st, etaDate, dollIds }: VaultItem): LostFields {
  const lost = allLostFields().find(item => item.id === String(id))
  const isOver = !lost || lost.etaDate < toDateText(new Date())
  return {
    etaDate: etaDate || (isOver ? '' : lost.etaDate),
    dollIds: st === 'sold' ? (lost?.dollIds ?? []) : dollIds,
  }
}

/**
 * Shows the new status at once, in the lists and by `show`, and saves it. Rejects, with the old status shown again, when
 * that fails. An item that was marked as sold by mistake gets its dolls back with the next status.
 */
export function changeVaultStatus(
  item: VaultItem,
  status: VaultStatus,
  deadline: string,
  show?: (fields: StatusFields) => void,
) {
  const { id, st, etaDate, dollIds } = item
  const before = recallLostFields(item)
  keepLostFields(id, before)
  const to = { st: status, etaDate: deadline, dollIds: status === 'sold' ? [] : before.dollIds }
  return change(String(id), {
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
    pickDate({ title: t('vault.form.deadline'), current: recallLostFields(item).etaDate, onPick: apply })
  else apply('')
}
