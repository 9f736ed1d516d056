/*
 * Turns a layout template into a filled copy. One call builds one `fill` closure over the captures
 * and names, and the walk passes it down to lists and nested nodes, so the whole tree draws on one
 * shared character budget. A node that cannot be bound comes back as null, and a surrounding list
 * leaves it out.
 */
import { isRecord, toText } from '../json'
import {
  clampPercent,
  isOneOf,
  isPanelNode,
  maxWalkDepth,
  panelDslLimits,
  panelDslVocabulary,
  type PanelDsl,
} from './dsl'

/** The names for `{{user}}` and `{{char}}`. */
export interface PanelNames {
  user?: string
  char?: string
}

type Captures = readonly (string | undefined)[]
type Fill = (text: string) => string

const nestedKeys = ['children', 'child', 'bg', 'tap']

/** A copy with its placeholders filled; null when the node is dropped. Dropped nodes leave a list. */
export function bindPanelDsl(nodes: readonly unknown[], captures?: Captures, names?: PanelNames): PanelDsl[]
export function bindPanelDsl(node: unknown, captures?: Captures, names?: PanelNames): PanelDsl | null
export function bindPanelDsl(node: unknown, captures: Captures = [], names: PanelNames = {}) {
  // A long capture in thousands of placeholders would exhaust the memory. No valid tree comes near this much.
  let charactersLeft = 4 * panelDslLimits.bytes
  // `$1` is `captures[0]`. A number without a capture, `$0` included, gives ''.
  function capture(number: string) {
    const value = (captures[Number(number) - 1] ?? '').slice(0, charactersLeft)
    charactersLeft -= value.length
    return value
  }
  // Captures go in first, so a `{{char}}` inside one is still replaced, while a `$2` inside one
  // stays text. Function replacers keep a `$&` literal.
  const fill: Fill = text =>
    text
      .replace(/\$(\d+)/g, (_, number: string) => capture(number))
      .replace(/\{\{(user|char)\}\}/g, (_, who: keyof PanelNames) => names[who] ?? '')
  return Array.isArray(node) ? bindList(node, fill, 1) : bindNode(node, fill, 1)
}

const bindList = (nodes: readonly unknown[], fill: Fill, depth: number): PanelDsl[] =>
  nodes.flatMap(node => bindNode(node, fill, depth) ?? [])

function bindNode(node: unknown, fill: Fill, depth: number): PanelDsl | null {
  if (!isPanelNode(node) || depth > maxWalkDepth) return null
  const hideIfEmpty = node.hideIfEmpty !== false
  const copy: PanelDsl & Record<string, unknown> = { ...node }
  // Judged by the template, not by the filled text, so only `$n` counts: an empty name drops
  // nothing.
  const boundKeys: string[] = []
  for (const [key, value] of Object.entries(node)) {
    if (typeof value !== 'string' || nestedKeys.includes(key)) continue
    copy[key] = fill(value)
    if (/\$\d/.test(value)) boundKeys.push(key)
  }

  if (node.format === 'coord') {
    // "62%, 38％" gives 62 and 38. A single part, a third part or an unreadable number fails.
    const [x, y = null, ...more] = fill(toText(node.bind ?? node.value ?? node.x))
      .split(',')
      .map(clampPercent)
    if (x === null || y === null || more.length) return hideIfEmpty ? null : copy
    Object.assign(copy, { x, y })
  }
  // An empty state skips this, so that the next line can still drop the node.
  if (copy.state && !isOneOf(panelDslVocabulary.state, copy.state)) copy.state = node.fallback || 'off'
  if (hideIfEmpty && boundKeys.some(key => copy[key] === '')) return null

  const { children, child, bg, tap } = node
  // The shallow copy still shares these objects with the input, so they are replaced, not changed.
  if (Array.isArray(children)) copy.children = bindList(children, fill, depth + 1)
  if (child) copy.child = bindNode(child, fill, depth + 1)
  if (isRecord(bg) && typeof bg.ref === 'string') copy.bg = { ...bg, ref: fill(bg.ref) }
  if (tap?.type === 'input' && typeof tap.text === 'string') copy.tap = { ...tap, text: fill(tap.text) }
  return copy
}
