/*
 * Copies a layout tree without the parts that have an unknown type or point nowhere. Children are
 * pruned before their board's references are tested, so links and reveals are judged against the
 * surviving siblings.
 */
import { boardReferences, isOneOf, isPanelNode, maxWalkDepth, panelNodeTypes, type PanelDsl } from './dsl'

/** A copy without unknown node types and dangling references. Limits and vocabulary are left to validation. */
export const prunePanelDsl = (node: unknown): PanelDsl | null => prune(node, 1)

function prune(node: unknown, depth: number): PanelDsl | null {
  if (!isPanelNode(node) || !isOneOf(panelNodeTypes, node.type) || depth > maxWalkDepth) return null
  const copy = { ...node }
  // A node whose child is pruned goes too. A child that is already null passes and is left to
  // validation.
  if (node.child) {
    copy.child = prune(node.child, depth + 1)
    if (!copy.child) return null
  }
  if (Array.isArray(node.children)) {
    const children = node.children.flatMap(child => prune(child, depth + 1) ?? [])
    copy.children = node.type === 'board' ? withoutDanglingReferences(children) : children
  }
  return copy
}

function withoutDanglingReferences(children: PanelDsl[]): PanelDsl[] {
  const { linksUnknownPin, revealsUnknownId } = boardReferences(children)
  // These are the copies made by `prune`, so the deletion does not touch the input.
  for (const child of children) if (revealsUnknownId(child)) delete child.tap
  return children.filter(child => !linksUnknownPin(child))
}
