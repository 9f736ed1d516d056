import { computed, proxyRefs } from 'vue'
import type { AgentConfigRecord, WorldbookEntry } from '@/api/modules/agent'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { Member } from '../member'
import { createNumberedTabs } from './numbered-tabs'
import { findExceededLimit, totalLength, worldbookLimits, type WorldbookLimits } from './worldbook-limits'

const limitTexts = {
  entries: 'roleConfig.worldBookEntryCountMaxTip',
  name: 'roleConfig.entryNameMaxTip',
  keywords: 'roleConfig.entryKeywordsMaxTip',
  content: 'roleConfig.entryContentMaxTip',
  total: 'roleConfig.worldBookTotalMaxTip',
}

const toEditable = (entry: NonNullable<AgentConfigRecord['worldbooks']>[number]) => ({
  entryName: entry.entryName ?? '',
  entryContent: entry.entryContent ?? '',
  keywords: entry.entryKeywords ? entry.entryKeywords.split(',') : [],
  keywordInput: '',
})

/** With those that stand in the field without having been confirmed. Stored ones stay as they are. */
function keywordsOf({ keywords, keywordInput }: ReturnType<typeof toEditable>) {
  const typed = new Set(keywordInput.split(',').map(keyword => keyword.trim()))
  return [...keywords, ...[...typed].filter(keyword => keyword && !keywords.includes(keyword))]
}

/** Named entries that the doll recalls when one of their keywords comes up. */
export function createWorldbook(member: Member) {
  const tabs = createNumberedTabs<ReturnType<typeof toEditable>>()
  const limits = computed(() => worldbookLimits(member.info, member.isPlusMember))
  const isFull = computed(() => tabs.items.length >= limits.value.entries)
  const limitText = (name: keyof WorldbookLimits) => t(limitTexts[name], { limit: limits.value[name] })

  const entries = (): WorldbookEntry[] =>
    tabs.items.map(entry => ({
      entryName: entry.entryName,
      entryKeywords: keywordsOf(entry).join(','),
      entryContent: entry.entryContent,
    }))

  function addKeyword() {
    const entry = tabs.selected!
    const keywords = keywordsOf(entry)
    if (keywords.join(',').length > limits.value.keywords) return showToast(limitText('keywords'))
    entry.keywords = keywords
    entry.keywordInput = ''
  }

  /** Selects the entry that is at fault. */
  function check() {
    const exceeded = findExceededLimit(entries(), limits.value)
    if (!exceeded) return true
    if (exceeded.index !== undefined) tabs.selectedNumber = tabs.items[exceeded.index].number
    return limitText(exceeded.limit)
  }

  return proxyRefs({
    tabs,
    limits,
    isFull,
    used: computed(() => totalLength(tabs.items)),
    add: () => (isFull.value ? showToast(limitText('entries')) : tabs.add(toEditable({}))),
    addKeyword,
    removeKeyword: (index: number) => void tabs.selected!.keywords.splice(index, 1),
    check,
    load: (record: AgentConfigRecord) => tabs.reset((record.worldbooks ?? []).map(toEditable)),
    fields: () => ({ worldbooks: entries() }),
  })
}
