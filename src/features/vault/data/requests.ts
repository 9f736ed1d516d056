import { api } from '@/api'
import type { Id } from '@/api/call'
import type { VaultCategory, VaultDollRecord } from '@/api/modules/vault'
import { readList } from '@/utils/format/values'
import { normalizeVaultItem, type VaultItem } from '../model/item'

export const listOf = <Entry>({ data }: { data: Entry[] | null }) => readList(data)

/** Rejects for an empty reply too: saving over an item that was never read would erase it. */
export async function fetchVaultItem(id: Id): Promise<VaultItem> {
  const { data } = await api.vault.item(id)
  if (!data?.id) throw new Error(`The vault item ${id} came back empty`)
  return normalizeVaultItem(data)
}

/** A list entry lacks the makeup, making and sale sections. It is kept when its request fails. */
export const withItemDetails = (entry: VaultItem): Promise<VaultItem> =>
  fetchVaultItem(entry.id).catch(() => ({ ...entry, detailsFailed: true }))

export async function fetchVaultItems({ withDetails = false } = {}): Promise<VaultItem[]> {
  const items = listOf(await api.vault.items()).map(normalizeVaultItem)
  return withDetails ? Promise.all(items.map(withItemDetails)) : items
}

export const fetchVaultCategories = async (): Promise<VaultCategory[]> =>
  listOf(await api.vault.categories()).map(({ id, name, color, sort, itemCount }) => ({
    id,
    name: name ?? '',
    color: color ?? '',
    sort: sort ?? 0,
    itemCount: itemCount ?? 0,
  }))

export const normalizeVaultDoll = (record: VaultDollRecord) => ({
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

export const fetchVaultDolls = async () => listOf(await api.vault.dolls()).map(normalizeVaultDoll)
