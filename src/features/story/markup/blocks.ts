import { toText } from '../json'
import type { PanelNames } from '../panel/bind'
import { stampPanelDslVersion, type PanelDsl } from '../panel/dsl'
import { isPanelUsable } from '../panel/usable'
import type { PanelAsset } from '../theme/assets'
import { cardRootDisplayName, genericCardDsl, panelDslForRoot } from './automatic'
import { enabledEntries, extractRegexPanels, type CardPanel, type RegexEntry } from './entries'
import {
  cardRootName,
  cutUnclosedCard,
  extractCardFields,
  hasFilledCardField,
  listCardBlocks,
  stripCardTags,
  type CardBlock,
} from './grammar'

export type MessageBlock = { type: 'text'; text: string } | { type: 'panel'; panel: CardPanel }

export interface SplitOptions {
  assets?: readonly PanelAsset[]
  /** The story's language, for the labels. */
  lang?: string
}

export interface StreamingSplitOptions extends SplitOptions {
  maxPanels?: number
  /** The names of the story's cards, in lower case; absent or empty allows any. */
  allowedRoots?: ReadonlySet<string>
}

const defaultMaxPanels = 2

/** Splits a text written by the author. A block that gives no panel shows its fields as text. */
export function splitMessageBlocks(
  text: string,
  entries: readonly RegexEntry[] = [],
  names: PanelNames = {},
  { assets, lang }: SplitOptions = {},
): MessageBlock[] {
  const entriesByRoot = indexByRoot(effectiveRegexEntries(text, entries, lang))
  return split(toText(text), textBlock, ({ block, root }) => {
    const panel = resolveCardPanel(block, root, entriesByRoot, names, assets, lang)
    return panel ? [{ type: 'panel', panel }] : textBlock(fieldTexts(block))
  })
}

/** Splits a narration. Its tags never show, and neither do the cards that are not allowed or too many. */
export function splitStreamingBlocks(
  text: string,
  entries: readonly RegexEntry[] = [],
  names: PanelNames = {},
  { assets, lang, maxPanels = defaultMaxPanels, allowedRoots }: StreamingSplitOptions = {},
): MessageBlock[] {
  const closed = cutUnclosedCard(toText(text), allowedRoots ?? new Set())
  const entriesByRoot = indexByRoot(effectiveRegexEntries(closed, entries, lang))
  let panelsLeft = Number.isFinite(maxPanels) ? maxPanels : defaultMaxPanels
  const withoutTags = (prose: string) => textBlock(stripCardTags(prose))
  return split(closed, withoutTags, ({ block, root }) => {
    if (panelsLeft <= 0 || (allowedRoots?.size && !allowedRoots.has(root.toLowerCase()))) return []
    const panel = resolveCardPanel(block, root, entriesByRoot, names, assets, lang)
    if (!panel) return textBlock(fieldTexts(block))
    panelsLeft--
    return [{ type: 'panel', panel }]
  })
}

const fieldTexts = (block: string) =>
  extractCardFields(block)
    .flatMap(({ sample }) => sample || [])
    .join('\n')

const textBlock = (text: string): MessageBlock[] => (text.trim() ? [{ type: 'text', text: text.trim() }] : [])

function split(
  text: string,
  fromProse: (prose: string) => MessageBlock[],
  fromCard: (card: CardBlock) => MessageBlock[],
) {
  const blocks: MessageBlock[] = []
  let end = 0
  for (const card of listCardBlocks(text)) {
    blocks.push(...fromProse(text.slice(end, card.index)), ...fromCard(card))
    end = card.index + card.block.length
  }
  return [...blocks, ...fromProse(text.slice(end))]
}

/** The first usable panel of: the root's entry, the block's built-in entry, the generic card. */
function resolveCardPanel(
  block: string,
  root: string,
  entriesByRoot: ReadonlyMap<string, RegexEntry>,
  names: PanelNames = {},
  assets: readonly PanelAsset[] = [],
  lang?: string,
): CardPanel | null {
  if (!hasFilledCardField(block)) return null
  function usablePanel(entry?: RegexEntry | null) {
    const panel = entry && extractRegexPanels(block, [entry], names).panels.at(0)
    return panel && isPanelUsable(panel.dsl, assets) ? panel : null
  }
  return (
    usablePanel(entriesByRoot.get(root)) ??
    usablePanel(systemRegexEntries(block, lang).at(0)) ??
    usablePanel(genericRegexEntry(block, lang))
  )
}

/** Root names are compared exactly; of two entries with one root the later wins. */
const indexByRoot = (entries: readonly RegexEntry[]) =>
  new Map(entries.map(entry => [cardRootName(entry.target), entry]))

/** One entry for each block of the text: the story's own for that root, else the built-in one. */
function effectiveRegexEntries(text: string, stored: readonly RegexEntry[], lang?: string): RegexEntry[] {
  const storedByRoot = indexByRoot(enabledEntries(stored))
  return systemRegexEntries(text, lang).map(entry => storedByRoot.get(cardRootName(entry.target)) ?? entry)
}

const systemRegexEntries = (text: string, lang?: string): RegexEntry[] =>
  listCardBlocks(text).flatMap(({ root, block }) => {
    const dsl = panelDslForRoot(root, block, lang)
    return dsl ? builtInEntry(block, dsl) : []
  })

function genericRegexEntry(block: string, lang?: string): RegexEntry | null {
  const fields = extractCardFields(block)
  return fields.length ? builtInEntry(block, stampPanelDslVersion(genericCardDsl(fields, lang))) : null
}

function builtInEntry(block: string, replace: PanelDsl): RegexEntry {
  const root = cardRootName(block)
  return {
    id: `opening_${root.toLowerCase()}`,
    name: cardRootDisplayName(root),
    enabled: true,
    mode: 'system',
    target: block,
    sample: block,
    replace,
  }
}
