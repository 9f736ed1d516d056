import { toText } from '../json'

/** Card markup: XML-like blocks such as `<Clue><Title>…</Title></Clue>` inside a story's prose. */

export interface CardField {
  tag: string
  /** The content, trimmed. */
  sample: string
  /** Its placeholder in a panel: `$1` for the first field. */
  capture: string
}

export interface CardBlock {
  root: string
  block: string
  /** Offset in the text. */
  index: number
}

export interface CardTagIssue {
  index: number
  /** Editors show the text `story.cardUsage.<code>`; `message` is the fallback. */
  code: 'tagOrder' | 'tagMissing'
  name: string
  message: string
}

const { raw } = String
const tagName = raw`[A-Za-z\u4e00-\u9fff][\w\u4e00-\u9fff-]*`
// Needs a `name=`, so that prose such as "a <b and c> d" is no tag.
const strictAttributes = raw`(?:\s+[A-Za-z_:][\w:.-]*\s*=[^<>]*|\s*)`
export const looseAttributes = raw`(?:\s[^<>]*)?`
const openingTag = `<(${tagName})${strictAttributes}>`
const closingTag = raw`</(${tagName})\s*>`
/** Also `<br/>`, which is no part of a card. */
const anyTag = raw`<(?:${tagName}${strictAttributes}/?|/${tagName}\s*)>`

const openingTags = new RegExp(openingTag, 'g')
const closingTags = new RegExp(closingTag, 'g')
const strictTags = new RegExp(anyTag, 'g')
const unfinishedTag = new RegExp(`<(?:/|/?${tagName}${strictAttributes})$`)
const looseTags = new RegExp(`<(/?)(${tagName})${looseAttributes}>`, 'g')
const leadingTag = new RegExp(`^<(${tagName})${looseAttributes}>`)
const fields = new RegExp(raw`${openingTag}([^<]*)</\1\s*>`, 'g')
const block = raw`${openingTag}[^]*?</\1\s*>`
const blocks = new RegExp(block, 'g')
const pieces = new RegExp(`${block}|${anyTag}|[^]`, 'gu')

/** A rule line that holds one of these, in lower case, refers to a card. */
export const cardMentionWords = [
  '卡',
  'card',
  'カード',
  '카드',
  'карт',
  'kart',
  'carte',
  'cart',
  'thẻ',
  'การ์ด',
]

export const extractCardFields = (text: string): CardField[] =>
  Array.from(toText(text).matchAll(fields), ([, tag, content], index) => ({
    tag,
    sample: content.trim(),
    capture: `$${index + 1}`,
  }))

/** The text around the fields, and between each two pieces the field's tag: `[text, tag, text, …, text]`. */
export const splitAtCardFields = (text: string): string[] =>
  text.split(fields).filter((_, index) => index % 3 !== 2)

export const hasFilledCardField = (text: string): boolean =>
  extractCardFields(text).some(field => field.sample)

export const cardRootName = (text?: string): string => leadingTag.exec(toText(text).trim())?.[1] ?? ''

/** The outermost blocks, in order. */
export const listCardBlocks = (text: string): CardBlock[] =>
  Array.from(toText(text).matchAll(blocks), ({ 0: block, 1: root, index }) => ({ root, block, index }))

/** The first block of each root name, compared without case. */
export function listDistinctCardBlocks(text: string): CardBlock[] {
  const byKey = new Map<string, CardBlock>()
  for (const block of listCardBlocks(text)) {
    const key = block.root.toLowerCase()
    if (!byKey.has(key)) byKey.set(key, block)
  }
  return [...byKey.values()]
}

export const listCardRoots = (text: string): string[] => listDistinctCardBlocks(text).map(({ root }) => root)

export const replaceCardBlocks = (text: string, replacement: string): string =>
  text.replace(blocks, () => replacement)

export const stripCardTags = (text: string): string => text.replace(strictTags, '')

/** One piece for each character, but one for a whole card or a tag: a part of it would show as text. */
export const splitAtMarkup = (text: string): string[] => text.match(pieces) ?? []

/**
 * Cuts a narration before a card that was never closed, or a tag that breaks off at its end. `roots` are the names of
 * the story's cards in lower case.
 */
export function cutUnclosedCard(text: string, roots: ReadonlySet<string>): string {
  const lastClosed = new Map(Array.from(text.matchAll(closingTags), tag => [tag[1], tag.index]))
  const unclosed = [...text.matchAll(openingTags)].find(
    ({ 1: name, index }) => roots.has(name.toLowerCase()) && (lastClosed.get(name) ?? -1) < index,
  )
  return text.slice(0, unclosed?.index).replace(unfinishedTag, '')
}

/** Empty when the tags nest properly. */
export function lintCardTags(text: string): CardTagIssue[] {
  const issues: CardTagIssue[] = []
  const open: { name: string; index: number }[] = []
  for (const { 1: slash, 2: name, index } of toText(text).matchAll(looseTags)) {
    if (!slash) open.push({ name, index })
    else if (open.at(-1)?.name === name) open.pop()
    else issues.push({ index, code: 'tagOrder', name, message: `标签 ${name} 的开始和结束顺序不一致` })
  }
  for (const { name, index } of open)
    issues.push({ index, code: 'tagMissing', name, message: `标签 ${name} 缺少 </${name}>` })
  return issues
}
