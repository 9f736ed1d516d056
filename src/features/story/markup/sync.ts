import { readList } from '@/utils/format/values'
import { isRecord, toText, withSortedFields } from '../json'
import { storyLanguages } from '../languages'
import type { PanelDsl } from '../panel/dsl'
import { buildTagPanelDsl, listBoardBlocks } from './automatic'
import { newRegexEntryId, type RegexEntry } from './entries'
import { cardRootName, lintCardTags } from './grammar'

const isBoard = (entry: RegexEntry) => entry.replace?.type === 'board'
const rootKey = (entry: RegexEntry) => cardRootName(entry.target).toLowerCase()
const nameKey = (entry: RegexEntry) => toText(entry.name).trim().toLowerCase()

/**
 * Gives each map block of the card usage exactly one entry and drops the map entries whose block is gone.
 * Backgrounds, boards that the author changed and all other entries are kept. While a tag is being typed nothing
 * changes, or its map would lose the background.
 */
export function syncRegexEntries(
  markup: string,
  entries: readonly RegexEntry[],
  makeId = newRegexEntryId,
  lang?: string,
): RegexEntry[] {
  if (lintCardTags(markup).length) return readList(entries)
  const blocks = listBoardBlocks(markup)
  const keys = new Set(blocks.map(({ key }) => key))
  let list = readList(entries)
    .map(entry => ({ ...entry }))
    .filter(entry => !isBoard(entry) || keys.has(rootKey(entry)) || keys.has(nameKey(entry)))

  for (const { root, key, block } of blocks) {
    const matches = list.filter(entry => rootKey(entry) === key || (isBoard(entry) && nameKey(entry) === key))
    const chosen = matches.find(entry => rootKey(entry) === key) ?? matches.at(0)
    const board = chosen && hasOwnBoard(chosen) ? chosen.replace : buildTagPanelDsl(block, block, lang)!
    const background = [chosen, ...matches].map(entry => entry?.replace?.bg).find(bg => bg?.ref)

    const position = chosen ? list.indexOf(matches[0]) : list.length
    list = list.filter(entry => !matches.includes(entry))
    list.splice(position, 0, {
      ...chosen,
      id: chosen?.id || makeId(),
      name: root,
      enabled: chosen?.enabled !== false,
      mode: chosen?.mode === 'custom' ? 'custom' : 'template',
      presetId: chosen?.presetId || '',
      target: block,
      sample: block,
      replace: { ...board, ...(background && { bg: { ...board.bg, ...background } }) },
    })
  }
  return list
}

/** False for a board that is still the generated one: its placeholders must follow the block's fields. */
function hasOwnBoard(entry: RegexEntry): boolean {
  if (!isBoard(entry)) return false
  if (entry.mode === 'custom') return true
  const layout = layoutOf(entry.replace)
  return storyLanguages.every(({ code }) => layoutOf(buildTagPanelDsl(entry.target, '', code)) !== layout)
}

const layoutOf = (board: PanelDsl | null) =>
  JSON.stringify({ ...board, bg: undefined }, (_, value: unknown) =>
    isRecord(value) ? withSortedFields(value) : value,
  )
