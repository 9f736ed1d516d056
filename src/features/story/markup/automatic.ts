import { stampPanelDslVersion, type PanelDsl } from '../panel/dsl'
import { cardLabel } from '../presets/labels'
import { panelPresets, presetPanelDsl } from '../presets/presets'
import { cardRootName, extractCardFields, listDistinctCardBlocks, type CardField } from './grammar'

/** The panel that a block gets from its tag names alone, without a stored entry. */

const mapRootPattern = /^(map|board|storymap|地图)$/i
const phoneRoots = ['phone', 'mobile', 'message', 'chat', '手机', '聊天']
const phoneRootPattern = new RegExp(`^(${phoneRoots.join('|')})$`, 'i')
const locationFieldPattern = /^(loc|location|coord|position|坐标|位置)\d*$/i
const placeFieldPattern = /^(place|locationname|地点|地名)\d*$/i
const fogFieldPattern = /^(fog|state|visible|迷雾|状态)\d*$/i
const longTextFieldPattern = /description|content|detail|summary|note|desc|正文|描述|说明|备注/i

const maxRowLength = 40

/** Preset ids to their root names in lower case. */
const tagPresetMap: Record<string, string[]> = {
  environment: ['environmentdata'],
  character: ['characterstatus', 'characterdata'],
  notebook: ['log', 'notebook', 'letter'],
  affinity: ['affinity', 'relationship', '好感度', '关系'],
  inventory: ['inventory', 'items', 'belongings', '背包', '物品', '随身物品'],
  clue: ['clue', 'evidence', '线索', '证据'],
  status: ['status'],
  tags: ['impression'],
}

const presetCoveredRoots = new Set([...Object.values(tagPresetMap).flat(), ...phoneRoots])

const presetOfRoot = (root: string) =>
  panelPresets.find(({ id }) => tagPresetMap[id].includes(root.toLowerCase()))

export const cardRootDisplayName = (root: string): string => presetOfRoot(root)?.name ?? root

export function panelDslForRoot(root: string, block: string, lang?: string): PanelDsl | null {
  const preset = presetOfRoot(root)
  return preset ? presetPanelDsl(preset.id, lang) : buildTagPanelDsl(block, block, lang)
}

/** A map, a phone or a generic card. `block` gives the root name, `blockText` the fields; each stands in for the other. */
export function buildTagPanelDsl(block: string, blockText = '', lang?: string): PanelDsl | null {
  const fields = extractCardFields(blockText || block)
  if (!fields.length) return null
  const root = cardRootName(block || blockText)
  const isBoard = mapRootPattern.test(root) || fields.some(({ tag }) => locationFieldPattern.test(tag))
  const build = isBoard ? boardDsl : phoneRootPattern.test(root) ? phoneDsl : genericCardDsl
  return stampPanelDslVersion(build(fields, lang))
}

const fieldRow = ({ tag, capture }: CardField, index: number, lang?: string): PanelDsl => ({
  type: 'kv',
  label: cardLabel(tag, lang),
  value: capture,
  tone: index ? 'ink' : 'accent',
})

export function genericCardDsl(fields: readonly CardField[], lang?: string): PanelDsl {
  const children = fields.map((field, index): PanelDsl =>
    longTextFieldPattern.test(field.tag) || field.sample.length > maxRowLength
      ? { type: 'text', text: field.capture, size: 'sm' }
      : fieldRow(field, index, lang),
  )
  return { type: 'card', pad: 'md', gap: 'sm', children }
}

function phoneDsl(fields: readonly CardField[], lang?: string): PanelDsl {
  const children = fields.map((field, index): PanelDsl =>
    index === fields.length - 1
      ? { type: 'chip', text: field.capture, tone: 'accent' }
      : fieldRow(field, index, lang),
  )
  return {
    type: 'card',
    skin: 'phone',
    pad: 'lg',
    gap: 'sm',
    children: [{ type: 'col', gap: 'sm', children }],
  }
}

/** Invalid until the author picks a background. */
function boardDsl(fields: readonly CardField[], lang?: string): PanelDsl {
  const captureOf = (pattern: RegExp) => fields.find(({ tag }) => pattern.test(tag))?.capture
  const location = captureOf(locationFieldPattern) ?? fields[0].capture
  const label = captureOf(placeFieldPattern) ?? cardLabel('currentlocation', lang)
  const fog = captureOf(fogFieldPattern)
  const children: PanelDsl[] = [
    {
      type: 'pin',
      id: 'current',
      x: location,
      y: location,
      bind: location,
      format: 'coord',
      label,
      tone: 'accent',
      state: 'on',
    },
  ]
  if (fog)
    children.push({
      type: 'zone',
      id: 'fog',
      x: 50,
      y: 50,
      w: 100,
      h: 100,
      tone: 'dim',
      shade: 'strong',
      label: '',
      state: fog,
      fallback: 'off',
    })
  return { type: 'board', ratio: '4:3', bg: { ref: '', fit: 'cover' }, children }
}

export interface UnmappedCardBlock {
  root: string
  /** The root in lower case. */
  key: string
  block: string
}

/** The first block of each root that is neither a preset's nor a phone's. */
const listUnmappedCardBlocks = (text: string): UnmappedCardBlock[] =>
  listDistinctCardBlocks(text)
    .map(({ root, block }) => ({ root, key: root.toLowerCase(), block }))
    .filter(({ key }) => !presetCoveredRoots.has(key))

/** The blocks that are drawn as maps and so need a stored entry for their background. */
export const listBoardBlocks = (text: string): UnmappedCardBlock[] =>
  listUnmappedCardBlocks(text).filter(({ block }) => buildTagPanelDsl(block)?.type === 'board')
