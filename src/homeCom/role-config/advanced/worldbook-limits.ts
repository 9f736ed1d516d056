import type { WorldbookEntry } from '@/api/modules/agent'
import type { MemberBenefits, MemberInfo } from '@/api/modules/member'

export type WorldbookLimits = ReturnType<typeof worldbookLimits>

/** A benefit of 0 or null is unlimited and becomes Infinity; a missing one takes the default. */
export function worldbookLimits(info: MemberInfo, isPlus: boolean) {
  const limit = (benefit: keyof MemberBenefits, fallback: number) =>
    ([info.currentBenefits?.[benefit], info[benefit]].map(Number).find(value => value >= 0) ?? fallback) ||
    Infinity
  return {
    entries: limit('worldbookMaxEntries', isPlus ? 100 : 50),
    name: limit('worldbookEntryNameMaxChars', 50),
    keywords: limit('worldbookEntryKeywordsMaxChars', 200),
    content: limit('worldbookEntryMaxChars', isPlus ? 5000 : 500),
    total: limit('worldbookTotalMaxChars', isPlus ? 10_000 : 2000),
  }
}

export const totalLength = (entries: Pick<WorldbookEntry, 'entryContent'>[]): number =>
  entries.reduce((sum, { entryContent }) => sum + entryContent.length, 0)

const limitedFields = [
  ['name', 'entryName'],
  ['keywords', 'entryKeywords'],
  ['content', 'entryContent'],
] as const

/** The first limit that is exceeded, with the index of the entry if a single one exceeds it. */
export function findExceededLimit(
  entries: WorldbookEntry[],
  limits: WorldbookLimits,
): { limit: keyof WorldbookLimits; index?: number } | undefined {
  if (entries.length > limits.entries) return { limit: 'entries' }
  for (const [limit, field] of limitedFields) {
    const index = entries.findIndex(entry => entry[field].length > limits[limit])
    if (index >= 0) return { limit, index }
  }
  if (totalLength(entries) > limits.total) return { limit: 'total' }
}
