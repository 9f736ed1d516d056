import type { CSSProperties } from 'vue'
import { readList } from '@/utils/format/values'
import { toNumber, toText } from '../json'
import { isPanelAssetApproved, type AssetResolver, type PanelAsset } from '../theme/assets'
import {
  clampPercent,
  isOneOf,
  panelDslVocabulary,
  panelRatioPadding,
  type PanelDsl,
  type PanelWordList,
} from './dsl'
import { hasApprovedBackground } from './usable'

/**
 * What `StoryPanelNode` draws for a node. Validation skips some properties, such as a board's tone and a card's
 * skin, so nothing reaches a class or a style here but vocabulary words and clamped numbers.
 */

export const percentOf = (value: unknown): number => clampPercent(value) ?? 0

function clampCount(value: unknown, min: number, max: number, fallback: number) {
  const count = Math.floor(toNumber(value))
  return Number.isNaN(count) ? fallback : Math.min(max, Math.max(min, count))
}

export const dotCount = (node: PanelDsl): number => clampCount(node.max, 1, 20, 5)

export const pinsById = (board: PanelDsl): Map<string | undefined, PanelDsl> =>
  new Map(
    readList(board.children)
      .filter(child => child.type === 'pin')
      .map(pin => [pin.id, pin]),
  )

/** The URL of an image or of a board's background; '' unless the picture is approved. */
export function pictureUrl(
  node: PanelDsl,
  assets: readonly PanelAsset[],
  resolveAsset: AssetResolver,
): string {
  if (node.type === 'image' && isPanelAssetApproved(node.ref, assets)) return resolveAsset(node.ref)
  if (node.type === 'board' && hasApprovedBackground(node, assets)) return resolveAsset(node.bg!.ref)
  return ''
}

export function nodeClasses(node: PanelDsl): string[] {
  const { type } = node
  const word = (key: keyof PanelDsl, list: PanelWordList) =>
    isOneOf<string>(panelDslVocabulary[list], node[key]) ? [`spn-${key}-${toText(node[key])}`] : []
  return [
    `spn-${type}`,
    ...word('tone', 'tone'),
    ...word('size', 'size'),
    ...word('gap', 'space'),
    ...word('pad', 'space'),
    ...word('state', 'state'),
    ...(type === 'row' ? [node.wrap ? 'spn-wrap' : 'spn-line', ...word('align', 'align')] : []),
    ...(type === 'zone' ? word('shade', 'shade') : []),
    ...(type === 'card' || type === 'frame' ? word('skin', 'skin') : []),
  ]
}

export function nodeStyle(node: PanelDsl): CSSProperties | undefined {
  switch (node.type) {
    case 'grid':
      return { gridTemplateColumns: `repeat(${clampCount(node.cols, 2, 4, 2)}, minmax(0, 1fr))` }
    case 'frame':
      return node.skin === 'phone' ? undefined : aspect(node)
    case 'board':
      return aspect(node)
    case 'pin':
      return pinPlacement(node)
    case 'zone':
      return { ...placement(node, 50, 50), ...size(node) }
    case 'slot': {
      const [vertical, horizontal] = node.anchor ?? 'tl'
      return {
        ...placement(node, 'lcr'.indexOf(horizontal) * 50, 'tmb'.indexOf(vertical) * 50),
        ...size(node),
      }
    }
  }
}

const aspect = ({ ratio }: PanelDsl) => ({ aspectRatio: `100 / ${panelRatioPadding[ratio ?? '4:3']}` })

const size = ({ w, h }: PanelDsl) => ({
  width: `${percentOf(w)}%`,
  height: h == null ? undefined : `${percentOf(h)}%`,
})

/** Puts the point at `anchorX`, `anchorY` percent of the node's own box on the node's position. */
const placement = ({ x, y }: PanelDsl, anchorX: number, anchorY: number) => ({
  left: `${percentOf(x)}%`,
  top: `${percentOf(y)}%`,
  transform: `translate(${-anchorX}%, ${-anchorY}%)`,
})

/** Pins are centred, except that a caption near an edge moves inwards so that the board does not clip it. */
function pinPlacement(pin: PanelDsl): CSSProperties {
  if (!pin.label) return placement(pin, 50, 50)
  const anchor = (position: number, margin: number) =>
    50 * (Math.min(1, position / margin) + Math.max(0, 1 - (100 - position) / margin))
  const x = percentOf(pin.x)
  return {
    ...placement(pin, anchor(x, 20), anchor(percentOf(pin.y), 6)),
    maxWidth: '40%',
    flexDirection: x > 80 ? 'row-reverse' : undefined,
  }
}

/** The attributes of an SVG line; undefined when one of the pins is missing. */
export function linkLine(link: PanelDsl, pins?: ReadonlyMap<string | undefined, PanelDsl>) {
  const from = pins?.get(link.from)
  const to = pins?.get(link.to)
  if (!from || !to) return
  const [x1, y1, x2, y2] = [from.x, from.y, to.x, to.y].map(value => `${percentOf(value)}%`)
  return { x1, y1, x2, y2 }
}
