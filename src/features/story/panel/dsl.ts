import { isRecord, toNumber } from '../json'

export const panelContainerTypes = ['card', 'row', 'col', 'grid', 'frame'] as const
const panelLeafTypes = [
  'divider',
  'label',
  'value',
  'text',
  'chip',
  'icon',
  'image',
  'kv',
  'bar',
  'dots',
] as const
export const boardItemTypes = ['pin', 'zone', 'link', 'slot'] as const
export const panelNodeTypes = [...panelContainerTypes, ...panelLeafTypes, 'board', ...boardItemTypes] as const

export const panelDslVocabulary = {
  tone: ['ink', 'dim', 'faint', 'accent', 'warn', 'good', 'bad'],
  size: ['xs', 'sm', 'md', 'lg', 'xl'],
  space: ['none', 'xs', 'sm', 'md', 'lg'],
  align: ['start', 'center', 'end', 'between'],
  ratio: ['16:9', '4:3', '1:1', '3:4', '10:16'],
  fit: ['cover', 'contain'],
  state: ['on', 'off', 'dim'],
  anchor: ['tl', 'tc', 'tr', 'ml', 'mc', 'mr', 'bl', 'bc', 'br'],
  skin: ['phone', 'note', 'card', 'scroll'],
  shade: ['none', 'soft', 'strong'],
} as const

export type PanelWordList = keyof typeof panelDslVocabulary
export type PanelWord<List extends PanelWordList> = (typeof panelDslVocabulary)[List][number]

/** Height in percent of the width. */
export const panelRatioPadding: Record<PanelWord<'ratio'>, number> = {
  '16:9': 56.25,
  '4:3': 75,
  '1:1': 100,
  '3:4': 133.333,
  '10:16': 160,
}

export const panelDslLimits = {
  nodes: 120,
  depth: 6,
  text: 200,
  bytes: 16384,
  boards: 1,
  boardChildren: 40,
  zones: 12,
  links: 20,
} as const

/** Far beyond any valid tree. Recursion stops here, so that a hostile tree cannot overflow the stack. */
export const maxWalkDepth = 100

export const panelDslVersion = 1

export type PanelTap = { type: 'reveal'; targetId: string } | { type: 'input'; text: string }

/**
 * One node of a card's layout. Text properties may hold the placeholders `$1`, `$2`, …, `{{user}}` and `{{char}}`.
 * A stored tree may break this type anywhere; `validatePanelDsl` says whether it can be drawn.
 */
export type PanelDsl = {
  /** Schema version, on the root. */
  v?: number
  /** On the root of a panel cut from a text: its placeholders are filled, so a "$5" in it is plain text. */
  isBound?: true
  type: (typeof panelNodeTypes)[number]
  id?: string
  children?: PanelDsl[]
  /** A slot's content. */
  child?: PanelDsl | null
  tone?: PanelWord<'tone'>
  size?: PanelWord<'size'>
  gap?: PanelWord<'space'>
  pad?: PanelWord<'space'>
  align?: PanelWord<'align'>
  wrap?: boolean
  /** A state word, or a placeholder before binding. */
  state?: string
  /** Replaces a bound state that is no state word. */
  fallback?: PanelWord<'state'>
  /** Unless false, binding drops the node when one of its placeholders comes out empty. */
  hideIfEmpty?: boolean
  /** Takes `x` and `y` from the text "x,y" in `bind`. */
  format?: 'coord'
  bind?: string
  text?: string
  label?: string
  value?: string | number
  showValue?: boolean
  max?: number
  ref?: string
  fit?: PanelWord<'fit'>
  ratio?: PanelWord<'ratio'>
  skin?: PanelWord<'skin'>
  cols?: number
  bg?: { ref: string; fit?: PanelWord<'fit'> }
  /** Position and size are percents of the board. */
  x?: number | string
  y?: number | string
  w?: number
  h?: number
  anchor?: PanelWord<'anchor'>
  shade?: PanelWord<'shade'>
  icon?: string
  /** Ids of the two pins that a link joins. */
  from?: string
  to?: string
  tap?: PanelTap
}

export const isOneOf = <T>(words: readonly T[], value: unknown): value is T => words.includes(value as T)

/** Only says that the value is a record; none of its properties is checked. */
export const isPanelNode = (value: unknown): value is PanelDsl => isRecord(value)

/** Also reads "64%", as narrations often write it. */
export function clampPercent(value: unknown): number | null {
  const number = toNumber(typeof value === 'string' ? value.replace(/[%％]\s*$/, '') : value)
  return Number.isFinite(number) ? Math.min(100, Math.max(0, number)) : null
}

export const stampPanelDslVersion = <T>(root: T): T =>
  isRecord(root) && !root.v ? Object.assign({ v: panelDslVersion }, root, { v: panelDslVersion }) : root

/** Tests for the references between a board's direct children. */
export function boardReferences(children: readonly PanelDsl[]) {
  const named = children.filter(child => child.id)
  const ids = new Set(named.map(child => child.id))
  const pinIds = new Set(named.filter(child => child.type === 'pin').map(child => child.id))
  return {
    linksUnknownPin: ({ type, from, to }: PanelDsl) =>
      type === 'link' && !(pinIds.has(from) && pinIds.has(to)),
    revealsUnknownId: ({ tap }: PanelDsl) =>
      tap?.type === 'reveal' && !!tap.targetId && !ids.has(tap.targetId),
  }
}
