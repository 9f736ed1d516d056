import { readList } from '@/utils/format/values'
import { isPanelAssetApproved, type PanelAsset } from '../theme/assets'
import { isPanelNode, type PanelDsl } from './dsl'
import { prunePanelDsl } from './prune'
import { validatePanelDsl } from './validate'

const pictorialTypes = ['board', 'image', 'pin', 'zone', 'link']

function panelHasContent(node: unknown): boolean {
  if (!isPanelNode(node)) return false
  if (pictorialTypes.includes(node.type) || typeof node.value === 'number') return true
  if ([node.text, node.value, node.label].some(text => typeof text === 'string' && text.trim())) return true
  return node.child ? panelHasContent(node.child) : readList(node.children).some(panelHasContent)
}

/** A map needs an approved upload; the cover and the avatars do not count. */
export const hasApprovedBackground = (board: PanelDsl, assets: readonly PanelAsset[]) =>
  isPanelAssetApproved(board.bg?.ref, assets, { allowBuiltin: false })

/** Whether a bound tree would be drawn and would show something. */
export function isPanelUsable(tree: unknown, assets: readonly PanelAsset[] = []): boolean {
  const pruned = prunePanelDsl(tree)
  if (!pruned || !validatePanelDsl(pruned).valid) return false
  return pruned.type === 'board' ? hasApprovedBackground(pruned, assets) : panelHasContent(pruned)
}
