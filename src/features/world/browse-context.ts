import type { Id } from '@/api/call'
import { readStorage, writeStorage } from '@/platform/storage'

/** One doll of the list that the feed hands to the doll page. */
export interface BrowseContextEntry {
  agentId: string
  /** The owner; empty when unknown. */
  userId: string
}

const key = 'worldDetailBrowseContext'

export const writeBrowseContext = (entries: BrowseContextEntry[]) => writeStorage(key, entries)

/** Without entries that lack an id or repeat one. */
export function readBrowseContext(): BrowseContextEntry[] {
  const stored = readStorage<(Partial<Record<keyof BrowseContextEntry, Id>> | null)[]>(key)
  const seen = new Set([''])
  return (Array.isArray(stored) ? stored : [])
    .map(entry => ({ agentId: String(entry?.agentId ?? ''), userId: String(entry?.userId ?? '') }))
    .filter(({ agentId }) => !seen.has(agentId) && seen.add(agentId))
}
