/*
 * Checks a layout tree against the limits, the vocabulary and the board rules, and returns its
 * findings as a list of issues. `walk` goes depth first, counts into shared `stats` and hands
 * nodes of known types to the check functions, which report through a `Fail` bound to the node's
 * path. References are checked after the walk, on the first board found, and the order of the
 * calls sets the order of the issues. `isOversized` is a separate, cached size check.
 */
import { readList } from '@/utils/format/values'
import { toNumber, toText } from '../json'
import {
  boardItemTypes,
  boardReferences,
  clampPercent,
  isOneOf,
  isPanelNode,
  maxWalkDepth,
  panelContainerTypes,
  panelDslLimits as limits,
  panelDslVersion,
  panelDslVocabulary,
  panelNodeTypes,
  type PanelDsl,
  type PanelWordList,
} from './dsl'

export interface PanelDslIssue {
  level: 'error' | 'warn'
  /** Such as `$.children[1].tone`. */
  path: string
  /** Fixed English, never shown to readers. */
  message: string
}

/**
 * Zones and links count only inside a board; nodes of unknown type count as nodes too.
 */
export interface PanelDslStats {
  nodes: number
  boards: number
  zones: number
  links: number
  maxDepth: number
}

export interface PanelDslValidation {
  /** Warnings do not make a tree invalid. */
  valid: boolean
  issues: PanelDslIssue[]
  stats: PanelDslStats
}

/** Reports an error at a path relative to the node being checked. */
type Fail = (message: string, subpath?: string) => void

const gridColumns = [2, 3, 4]

export function validatePanelDsl(dsl: unknown): PanelDslValidation {
  const issues: PanelDslIssue[] = []
  const stats: PanelDslStats = { nodes: 0, boards: 0, zones: 0, links: 0, maxDepth: 0 }
  const warn = (message: string, path: string) => issues.push({ level: 'warn', path, message })
  const failAt =
    (path: string): Fail =>
    (message, subpath = '') =>
      void issues.push({ level: 'error', path: path + subpath, message })

  // A text cut from a narration, such as a letter, may be as long as the whole card.
  const maxText = isPanelNode(dsl) && dsl.isBound ? limits.bytes : limits.text

  // `inBoard` holds for everything below a board, a slot's content included, and is what rules out
  // a second board there.
  function walk(node: unknown, path: string, depth: number, inBoard: boolean) {
    const fail = failAt(path)
    if (!isPanelNode(node)) return fail('Node must be an object')
    stats.maxDepth = Math.max(stats.maxDepth, depth)
    if (++stats.nodes > limits.nodes) fail(`Node count exceeds ${limits.nodes}`)
    if (depth > limits.depth) fail(`Depth exceeds ${limits.depth}`)
    // Levels 7 to 100 are reported but still walked; the walk itself ends at 101.
    if (depth > maxWalkDepth) return
    const { type } = node
    // Only a warning, so a layout with an unknown node type can stay valid. The children of such a
    // node are neither visited nor counted.
    if (!isOneOf(panelNodeTypes, type)) return void warn(`Unknown node type: ${toText(type)}`, `${path}.type`)
    if (!inBoard && isOneOf(boardItemTypes, type)) fail(`${type} is only valid inside board`)

    if (type === 'board') {
      if (inBoard) fail('board cannot be nested')
      if (++stats.boards > limits.boards) fail(`Only ${limits.boards} board is allowed`)
      checkBoard(node, fail)
    } else {
      checkContainer(node, fail)
      if (inBoard && type === 'zone') stats.zones++
      if (inBoard && type === 'link') stats.links++
      // Tested against the running total, so once there is a 13th zone, later nodes of other
      // types, such as a text, report it as well.
      if (stats.zones > limits.zones) fail(`Zone count exceeds ${limits.zones}`)
      if (stats.links > limits.links) fail(`Link count exceeds ${limits.links}`)
      checkBoardItem(node, fail)
      checkTap(node, fail)
      checkLookAndTexts(node, maxText, fail)
    }

    if (type === 'slot') {
      if (node.child) walk(node.child, `${path}.child`, depth + 1, true)
      else fail('Slot child is required', '.child')
    } else if (type === 'board' || isOneOf(panelContainerTypes, type)) {
      readList(node.children).forEach((child, index) =>
        walk(child, `${path}.children[${index}]`, depth + 1, inBoard || type === 'board'),
      )
    }
  }

  if (isPanelNode(dsl)) {
    // A tree that cannot be serialised has the size `Infinity` and fails here too.
    if (byteSize(dsl) > limits.bytes) failAt('$')(`DSL exceeds ${limits.bytes} bytes`)
    // Rounded down, so 1.9 still counts as version 1 and gives no warning.
    const version = Math.floor(toNumber(dsl.v))
    if (Number.isFinite(version) && version > panelDslVersion)
      warn(
        `DSL schema v${version} is newer than client v${panelDslVersion}; unknown parts will be skipped`,
        '$.v',
      )
    walk(dsl, '$', 1, false)
    // The path starts with `$.board` wherever the board sits in the tree.
    checkBoardReferences(readList(findBoard(dsl)?.children), failAt('$.board'))
  } else {
    failAt('$')('DSL root must be a node object')
  }
  return { valid: issues.every(issue => issue.level !== 'error'), issues, stats }
}

/**
 * Keyed by object identity, without keeping the layouts alive. A layout changed after its first
 * check keeps the old answer.
 */
const oversized = new WeakMap<PanelDsl, boolean>()

/** Whether a layout is too large to be drawn. Checked once, because a text may hold hundreds of cards for it. */
export function isOversized(layout: PanelDsl): boolean {
  if (!oversized.has(layout)) oversized.set(layout, byteSize(layout) > limits.bytes)
  return oversized.get(layout)!
}

function byteSize(dsl: PanelDsl): number {
  try {
    return new TextEncoder().encode(JSON.stringify(dsl)).length
  } catch {
    return Infinity // nested too deeply to serialise
  }
}

/**
 * Null and undefined mean unset and pass.
 */
const isInvalid = (list: PanelWordList, value: unknown) =>
  value != null && !isOneOf<string>(panelDslVocabulary[list], value)

function checkBoard({ ratio, bg, children }: PanelDsl, fail: Fail) {
  if (isInvalid('ratio', ratio)) fail('Invalid ratio', '.ratio')
  if (!toText(bg?.ref).trim()) fail('Board background ref is required', '.bg.ref')
  if (isInvalid('fit', bg?.fit)) fail('Invalid fit', '.bg.fit')
  if (readList(children).length > limits.boardChildren)
    fail(`Board children exceed ${limits.boardChildren}`, '.children')
}

/**
 * A skin is checked on frames only, so a card's skin passes unseen. `cols` is converted first, so
 * the text '3' is accepted.
 */
function checkContainer({ type, skin, ratio, cols }: PanelDsl, fail: Fail) {
  if (type === 'frame' && isInvalid('skin', skin)) fail('Invalid frame skin', '.skin')
  if (type === 'frame' && isInvalid('ratio', ratio)) fail('Invalid ratio', '.ratio')
  if (type === 'grid' && cols != null && !gridColumns.includes(toNumber(cols)))
    fail(`Grid cols must be ${gridColumns.join(', ')}`, '.cols')
}

function checkBoardItem(node: PanelDsl, fail: Fail) {
  const { type } = node
  if (type === 'link' && !(node.from && node.to)) fail('Link requires from and to')
  // The rest concerns positioned items: a pin needs no size, a slot needs a width, a zone needs
  // width and height.
  if (type !== 'pin' && type !== 'zone' && type !== 'slot') return
  for (const axis of ['x', 'y'] as const) {
    const value = node[axis]
    if (value == null) fail(`${axis} is required`, `.${axis}`)
    // Any text passes, as it may still be a placeholder.
    else if (typeof value !== 'string' && clampPercent(value) === null) fail('Invalid coordinate', `.${axis}`)
  }
  if (type !== 'pin' && node.w == null) fail('w is required', '.w')
  if (type === 'zone' && node.h == null) fail('h is required', '.h')
  // Before binding, the state may be a lone placeholder such as `$2`; `x$2` fails.
  if (isInvalid('state', node.state) && !/^\$\d+$/.test(toText(node.state))) fail('Invalid state', '.state')
  if (type === 'slot' && isInvalid('anchor', node.anchor)) fail('Invalid anchor', '.anchor')
  if (type === 'zone' && isInvalid('shade', node.shade)) fail('Invalid shade', '.shade')
}

function checkTap({ tap }: PanelDsl, fail: Fail) {
  if (!tap) return
  if (tap.type === 'reveal') {
    if (!tap.targetId) fail('Reveal targetId is required', '.tap.targetId')
  } else if (tap.type === 'input') {
    // An empty text passes here, unlike an empty `targetId` above.
    if (typeof tap.text !== 'string') fail('Input text is required', '.tap.text')
  } else {
    fail('Unsupported tap action', '.tap.type')
  }
}

function checkLookAndTexts(node: PanelDsl, maxText: number, fail: Fail) {
  // `gap` and `pad` share the word list `space`; the other keys are the names of their own lists.
  for (const key of ['tone', 'size', 'align', 'gap', 'pad'] as const)
    if (isInvalid(key === 'gap' || key === 'pad' ? 'space' : key, node[key]))
      fail(`Invalid ${key}`, `.${key}`)
  // The limit is 200 characters, or 16384 in a tree whose root has `isBound` set.
  for (const key of ['text', 'label', 'value'] as const)
    if (toText(node[key]).length > maxText) fail(`Text exceeds ${maxText} characters`, `.${key}`)
}

/**
 * Depth first, so the first board in document order wins. Only a slot is searched through `child`,
 * as in `walk`.
 */
function findBoard(node: unknown, depth = 1): PanelDsl | undefined {
  if (!isPanelNode(node) || depth > maxWalkDepth) return
  if (node.type === 'board') return node
  for (const child of node.type === 'slot' ? [node.child] : readList(node.children)) {
    const board = findBoard(child, depth + 1)
    if (board) return board
  }
}

/** Two passes, because a link or a reveal may name a child that comes after it. */
function checkBoardReferences(children: readonly unknown[], fail: Fail) {
  const seen = new Set<string>()
  children.forEach((child, index) => {
    if (!isPanelNode(child) || !child.id) return
    // The first use of an id is not reported: an id used three times gives two issues.
    if (seen.has(child.id)) fail('Duplicate board id', `.children[${index}].id`)
    seen.add(child.id)
  })
  // Values that are no nodes stay out of the id sets, but the loop below runs over the full list,
  // so that the indices in the paths match the input.
  const { linksUnknownPin, revealsUnknownId } = boardReferences(children.filter(isPanelNode))
  children.forEach((child, index) => {
    if (!isPanelNode(child)) return
    if (linksUnknownPin(child)) fail('Link references an unknown pin', `.children[${index}]`)
    if (revealsUnknownId(child)) fail('Reveal references an unknown slot', `.children[${index}].tap`)
  })
}
