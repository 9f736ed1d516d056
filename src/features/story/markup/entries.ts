import { escapeRegExp } from '@/utils/format/text'
import { readList } from '@/utils/format/values'
import { toText } from '../json'
import { bindPanelDsl, type PanelNames } from '../panel/bind'
import { isPanelNode, type PanelDsl } from '../panel/dsl'
import { isOversized } from '../panel/validate'
import { matchAuthorPattern } from './author-pattern'
import { looseAttributes, splitAtCardFields } from './grammar'

/** A rule that turns a block of card markup into a panel. Stored with the story. */
export interface RegexEntry {
  id: string
  name?: string
  /** Absent counts as true. */
  enabled?: boolean
  /** "custom" was edited by the author; "system" is built while reading and never stored. */
  mode?: 'template' | 'custom' | 'system'
  presetId?: string
  /** A sample block. Each of its fields becomes one capture. */
  target: string
  /** A regular expression that is used instead of `target`. */
  pattern?: string
  sample?: string
  replace: PanelDsl
  summary?: string
}

export interface CardPanel {
  id: string
  name: string
  summary: string
  /** Already bound to `values`. */
  dsl: PanelDsl
  values: string[]
}

export const newRegexEntryId = (): string =>
  `regex_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`

export const enabledEntries = (entries?: readonly RegexEntry[]) =>
  readList(entries).filter(entry => entry && entry.enabled !== false)

const literalPattern = (text: string) =>
  escapeRegExp(text.trim()).replace(/\s+/g, '\\s*').replaceAll('><', '>\\s*<')

// The capture cannot pass its own closing tag. If it could, repeated fields would backtrack exponentially.
const fieldPattern = (tag: string) => `<${tag}${looseAttributes}>((?:(?!</${tag}\\s*>)[^])*)</${tag}\\s*>`

const templatePattern = (template: string) =>
  splitAtCardFields(template)
    .map((piece, index) => (index % 2 ? fieldPattern(piece) : literalPattern(piece)))
    .filter(Boolean)
    .join('\\s*')

/** None for a blank template or a pattern that cannot be used. */
function matchEntry(entry: RegexEntry, text: string): RegExpMatchArray[] {
  const pattern = toText(entry.pattern)
  try {
    if (pattern) return matchAuthorPattern(pattern, text)
    const template = templatePattern(toText(entry.target))
    return template ? [...text.matchAll(new RegExp(template, 'g'))] : []
  } catch {
    return []
  }
}

const withoutMatches = (text: string, matches: RegExpMatchArray[]) =>
  matches.reduceRight(
    (rest, { 0: match, index = 0 }) => rest.slice(0, index) + rest.slice(index + match.length),
    text,
  )

/** Cuts the matches of each entry out of the text, in list order. A match is removed even when it gives no panel. */
export function extractRegexPanels(
  text: string,
  entries: readonly RegexEntry[] = [],
  names: PanelNames = {},
): { text: string; panels: CardPanel[] } {
  let rest = toText(text)
  const panels: CardPanel[] = []
  for (const entry of enabledEntries(entries)) {
    const matches = isPanelNode(entry.replace) && !isOversized(entry.replace) ? matchEntry(entry, rest) : []
    rest = withoutMatches(rest, matches)
    for (const [, ...captures] of matches) {
      const values = captures.map((capture = '') => (entry.pattern ? capture : capture.trim()))
      const dsl = bindPanelDsl(entry.replace, values, names)
      if (!isPanelNode(dsl)) continue
      panels.push({
        id: entry.id,
        name: toText(entry.name) || '组件',
        summary: toText(entry.summary),
        dsl: { ...dsl, isBound: true },
        values,
      })
    }
  }
  return { text: rest.trim(), panels }
}
