import { api } from '@/api'
import type { Id } from '@/api/call'
import { readForChange } from '@/api/login'
import type { VaultCategory, VaultDollRecord } from '@/api/modules/vault'
import { vaultFormToPayload, vaultItemToForm } from '../model/form'
import { normalizeVaultItem, type VaultItem } from '../model/item'

/** Rejects for an empty reply too: saving over an item that was never read would erase it. */
export async function fetchVaultItem(id: Id): Promise<VaultItem> {
  const { data } = await api.vault.item(id)
  if (!data?.id) throw new Error(`The vault item ${id} came back empty`)
  return normalizeVaultItem(data)
}

/** The service only takes a whole item, so it is read afresh and sent back with the change. */
export async function changeVaultItem(id: Id, change: (item: VaultItem) => VaultItem) {
  const fresh = await readForChange(() => fetchVaultItem(id))
  await api.vault.updateItem(id, vaultFormToPayload(vaultItemToForm(change(fresh))))
}

/** The list entries, which lack the makeup, making and sale sections; see `vaultLists` for all of each item. */
export const fetchVaultItems = async (): Promise<VaultItem[]> =>
  (await api.vault.items()).data.map(normalizeVaultItem)

export const fetchVaultCategories = async (): Promise<VaultCategory[]> =>
  (await api.vault.categories()).data.map(({ id, name, color, sort, itemCount }) => ({
    id,
    name: name ?? '',
    color: color ?? '',
    sort: sort ?? 0,
    itemCount: itemCount ?? 0,
  }))

const normalizeVaultDoll = (record: VaultDollRecord) => ({
  id: record.id,
  name: record.name ?? '',
  head: record.headMold ?? '',
  skin: record.skin ?? '',
  avatarUrl: record.avatarUrl ?? '',
  agentId: record.agentId ?? '',
  agentName: record.agentName ?? '',
  itemCount: record.itemCount ?? 0,
})
export type VaultDoll = ReturnType<typeof normalizeVaultDoll>

export const fetchVaultDolls = async () => (await api.vault.dolls()).data.map(normalizeVaultDoll)
