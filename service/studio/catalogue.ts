/*
 * Describes the studio's parts as records: one part by its id, the outfit a base model starts
 * with, or the level below a query. Parts pass through `toRecord`, which joins a part with the
 * categories of its tab and asks `variantsOf` for its files. Nothing is stored here; `call` serves
 * to build URLs. The paths must keep the shape that `makeFile` in `files.ts` parses.
 */
import type { AvatarComponentRecord, AvatarVariantRecord, ComponentQuery } from '../../src/api/modules/avatar'
import { byId } from '../records'
import { type Call, fileUrl } from '../service'
import { baseModels, findEntry, isLens, type Part, type Tab, tabs } from './parts'

type Origin = Pick<Call, 'context'>

const urlOf = (call: Origin, file: string) => fileUrl(call, `studio/${file}`)
/**
 * The option is a variant's position, and 0 also serves as the picture of the part itself.
 * `makeFile` accepts a single digit here, so positions above 9 have no picture.
 */
const previewUrl = (call: Origin, id: string, option = 0) => urlOf(call, `previews/${id}.${option}.png`)

/** The object path of a picture of the base model. */
export const modelPreviewPath = (groupId: string) => `studio/dolls/${groupId}.png`

function variantsOf(call: Origin, { category }: Tab, part: Part): Partial<AvatarVariantRecord>[] {
  const { id, functionType, colors = [], styles } = part
  if (functionType === 6) return [{ code: '模版', fileUrl: urlOf(call, 'templates/face.psd') }]
  if (category === '妆面') {
    const mask = (side: string) => urlOf(call, `masks/${id}.${side}.png`)
    const masks = isLens(part)
      ? { leftMaskUrl: mask('left'), rightMaskUrl: mask('right') }
      : { maskUrl: mask('both') }
    // Spreading `false` adds no fields, so a part with functionType 1 gets no mask.
    return [
      {
        code: colors[0] ?? '默认',
        fileUrl: urlOf(call, `makeup/${id}.png`),
        ...(functionType !== 1 && masks),
      },
    ]
  }
  const model = (name: string) => urlOf(call, `models/${name}.glb`)
  if (styles)
    return Object.entries(styles).map(([code, name], option) => ({
      code,
      fileUrl: model(name),
      previewUrl: previewUrl(call, id, option),
    }))
  // Colours `a` and `b` give a 素体 part two variants, but another part a single one with the code
  // `a,b`. Without colours the join is empty and 默认 takes its place.
  const codes = category === '素体' ? colors : [colors.join(',') || '默认']
  return codes.map(code => ({ code, fileUrl: model(id) }))
}

function toRecord(call: Origin, tab: Tab, part: Part): AvatarComponentRecord {
  const { id, name, functionType, price } = part
  const { category, subCategory, childSubCategory } = tab
  return {
    id,
    name,
    functionType,
    price,
    category,
    subCategory,
    childSubCategory,
    status: 1,
    previewUrl: previewUrl(call, id),
    variants: variantsOf(call, tab, part),
    ...(functionType === 6 && { resourceUrl: urlOf(call, `makeup/${id}.png`) }),
  }
}

export function findPart(call: Origin, id: string): AvatarComponentRecord | undefined {
  const entry = findEntry(id)
  return entry && toRecord(call, entry.tab, entry.part)
}

/** The parts of a base model, each with its chosen variant and colour. */
export const startingParts = (call: Origin, groupId: string): AvatarComponentRecord[] =>
  byId(baseModels, groupId).wears.map(([id, option = 0]) => {
    const { tab, part } = findEntry(id)!
    const record = toRecord(call, tab, part)
    // For functionType 4 the option picks a colour within the first variant: option 2 reads
    // `variants[0]` and `colors[2]`. For other parts it is the position of the variant. A colour
    // that does not exist is undefined, and `JSON.stringify` leaves the field out.
    const { code } = record.variants![part.functionType === 4 ? 0 : option]
    return {
      ...record,
      componentParams: JSON.stringify({ variantCode: code, selectedColor: part.colors?.[option] }),
    }
  })

/** The level below what the query names: tabs, the child tabs of the eyes, or parts. Every part fits every model. */
export function listComponents(call: Origin, query: ComponentQuery): AvatarComponentRecord[] {
  const { category, subCategory, childSubCategory } = query
  const inCategory = tabs.filter(tab => tab.category === category)
  if (!subCategory)
    return [...new Set(inCategory.map(tab => tab.subCategory))].map(name => ({
      id: `tab-${name}`,
      name,
      status: 1,
    }))
  const inTab = inCategory.filter(tab => tab.subCategory === subCategory)
  // An empty child name counts as none, so a tab without children matches here and its parts are
  // listed at once.
  const leaf = inTab.find(tab => tab.childSubCategory === (childSubCategory || undefined))
  if (leaf) return leaf.parts.map(part => toRecord(call, leaf, part))
  if (childSubCategory) return []
  // Reached when the query names no child and the tab has no childless entry. Each child tab
  // borrows the picture of its first part, so its `parts` must not be empty.
  return inTab.map(({ childSubCategory: name, parts }) => ({
    id: `tab-${name}`,
    name,
    status: 1,
    previewUrl: previewUrl(call, parts[0].id),
  }))
}
