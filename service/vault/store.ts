import type { Id } from '../../src/api/call'
import type { VaultItemRecord, WatchRecord } from '../../src/api/modules/vault'
import { toRow } from '../server/database'
import { sampleUserId, userSlice } from '../state'
import { sampleVault } from './sample'

export type StoredItem = Omit<VaultItemRecord, 'dolls' | 'etaDays' | 'agentName'> & { dollIds?: Id[] }

export interface Vault {
  /** The newest first, as is the watch list. */
  items: StoredItem[]
  categories: { id: Id; name: string; color: string }[]
  watchlist: WatchRecord[]
  /** Object paths by the id of the doll item; 0 is the whole vault. */
  covers: Record<string, string>
  lastId: number
}

export const vaultOf = userSlice<Vault>(user => ({
  ...(user.id === sampleUserId
    ? toRow(sampleVault())
    : { items: [], categories: [], watchlist: [], covers: {} }),
  lastId: 9000,
}))
