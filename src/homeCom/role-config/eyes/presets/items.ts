import type { Id } from '@/api/call'
import type { EyeAnimAsset, EyePreset } from '@/api/modules/agent'
import { isOn } from '@/utils/format/values'
import { ossImageUrl } from '@/utils/media/images'
import { defaultSclera, type EyeEditState } from '../editor/placement'

/** A picture, or without one the colours from which the iris is drawn. */
export interface Iris {
  textureUrl: string
  isGif: boolean
  /** From the centre outwards. */
  colors: [string, string, string]
  /** Empty for the default dark pupil. */
  pupilColor: string
  /** The pupil's share of the iris diameter. */
  pupilScale: number
}

/** A static preset or a GIF. */
export interface EyeLibraryItem extends Iris {
  id: Id
  key: string
  name: string
  category: string
  isMine: boolean
  isPlusOnly: boolean
  scleraDefaultColor: string
}

export type PresetTab = 'all' | 'mine' | 'gif' | 'plus' | `cat:${string}`

const rowLength = 14

/** GIFs and presets are numbered separately, so an id alone does not name an item. */
export const eyePresetSelectionKey = (kind: 'gif' | 'static', id: Id) => `${kind}:${id}`

/** The key of the item that an eye shows; empty for none. */
export function keyOnEye({ animId, preset }: EyeEditState): string {
  if (animId) return eyePresetSelectionKey('gif', animId)
  return preset && eyePresetSelectionKey('static', preset)
}

export const toIris = (preset: Partial<EyePreset> = {}): Iris => ({
  textureUrl: ossImageUrl(preset.textureUrl),
  isGif: false,
  colors: [preset.c1 || '#CFE3F5', preset.c2 || '#5B86B5', preset.c3 || '#243B66'],
  pupilColor: preset.pupilColor ?? '',
  pupilScale: Number(preset.pupilScale) > 0 ? Number(preset.pupilScale) : 0.4,
})

export const presetItem = (preset: EyePreset): EyeLibraryItem => ({
  ...toIris(preset),
  id: preset.id,
  key: eyePresetSelectionKey('static', preset.id),
  name: preset.name ?? '',
  category: preset.category?.trim() ?? '',
  isMine: isOn(preset.isMine),
  isPlusOnly: isOn(preset.isPlusOnly),
  scleraDefaultColor: preset.scleraDefaultColor || defaultSclera,
})

export const gifItem = ({ id, name, sourceUrl, userId }: EyeAnimAsset): EyeLibraryItem => ({
  ...presetItem({ id, name: name || 'GIF', textureUrl: sourceUrl, category: 'gif', isMine: Boolean(userId) }),
  key: eyePresetSelectionKey('gif', id),
  isGif: true,
})

export const systemPresetCategories = (items: EyeLibraryItem[]): string[] =>
  [...new Set(items.filter(item => !item.isMine).map(item => item.category))].filter(
    category => category && category.toLowerCase() !== 'gif',
  )

/** The items of the row on the tab: the owner's first. */
export const inlineEyePresets = (items: EyeLibraryItem[]) =>
  [...items.filter(item => item.isMine), ...items.filter(item => !item.isMine)].slice(0, rowLength)

function isInTab(item: EyeLibraryItem, tab: PresetTab): boolean {
  if (tab === 'all') return true
  if (tab === 'mine') return item.isMine
  if (tab === 'gif') return item.isGif
  if (tab === 'plus') return item.isPlusOnly
  return !item.isMine && tab === `cat:${item.category}`
}

export function filterItems(items: EyeLibraryItem[], tab: PresetTab, keyword: string) {
  const wanted = keyword.trim().toLowerCase()
  return items.filter(item => isInTab(item, tab) && item.name.toLowerCase().includes(wanted))
}
