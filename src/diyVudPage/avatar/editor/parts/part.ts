import type {
  AvatarComponentRecord,
  AvatarVariantRecord,
  ComponentParams,
  DraftComponent,
} from '@/api/modules/avatar'
import { readList, readObject } from '@/utils/format/values'
import type { MaskMode } from '../../view/commands'
import { completeVariant, findSavedVariant, firstColorIn, variantKey } from './variants'

/** The service's names of categories and tabs that have rules of their own. */
export const bodyCategory = '素体'
export const headCategory = '头部'
export const outfitCategory = '服装'
export const makeupCategory = '妆面'
export const eyeMenuTab = '眉眼'
export const eyeStateTabs = ['开眼', '眠眼']

export const functionTypes = { plain: 1, tinted: 2, tintable: 3, colorList: 4, modelList: 5, custom: 6 }

/** A record with its saved parameters merged in and its defaults settled. */
export interface Part extends AvatarComponentRecord {
  functionType: number
  variants: AvatarVariantRecord[]
  variant: AvatarVariantRecord
  resourceUrl: string
  waterMapUrl: string
  maskUrl: string
  leftMaskUrl: string
  rightMaskUrl: string
  selectedVariantCode: string
  selectedColor: string
  selectedMaskMode: MaskMode
  childSubCategory: string
  /** The tab or eye child tab whose list holds the part. */
  _tabName?: string
  _parentTabName: string
}

export const isTintable = ({ functionType }: Pick<Part, 'functionType'>) =>
  functionType === functionTypes.tinted || functionType === functionTypes.tintable
export const isCustomMakeup = (part: Part) => part.functionType === functionTypes.custom

export const tabOf = (part: Part): string =>
  part.category === bodyCategory
    ? bodyCategory
    : part._tabName || part.childSubCategory || part.subCategory || part.name || ''

/** The part's place on the doll. */
export const slotOf = (part: Part): string =>
  part.category === bodyCategory ? bodyCategory : `${part.category || 'default'}-${tabOf(part)}`

/** Identifies a part across lists and drafts. */
export const keyOf = (part: Part): string => String(part.id ?? '').trim() || slotOf(part)

export const isBody = (part: Part) => tabOf(part) === bodyCategory
export const isHead = (part: Part) => eyeStateTabs.includes(tabOf(part))
export const isMakeup = (part: Part) => part.category === makeupCategory
export const isFullMakeupTab = (tab: string) => tab.includes('全妆')
export const isFullMakeup = (part: Part) => isMakeup(part) && isFullMakeupTab(tabOf(part))

const isPicturePath = (path: string) => /\.(png|jpe?g|webp)$/i.test(path.trim().split(/[?#]/)[0])

export function isTextureResource(url: string): boolean {
  const query = new URLSearchParams(/\?([^#]*)/.exec(url)?.[1])
  return isPicturePath(url) || isPicturePath(query.get('objectPath') ?? '')
}

/** The object path of the user's own picture on a custom makeup part. */
export const ownPictureOf = (part: Part): string =>
  (isCustomMakeup(part) && (readObject(part.componentParams) as ComponentParams).resourceUrl) || ''

function variantsOf(record: AvatarComponentRecord) {
  const listed = readList(record.variants)
    .filter(variant => variant && typeof variant === 'object')
    .map(completeVariant)
  const own = completeVariant(record.variant)
  if (!Object.values({ ...own, previewUrl: '' }).some(Boolean))
    return { variants: listed, fallback: listed[0] ?? own }
  const isListed = listed.some(variant => variantKey(variant) === variantKey(own))
  return { variants: isListed ? listed : [own, ...listed], fallback: own }
}

export function normalizePart(record: DraftComponent): Part {
  const params: ComponentParams = {
    ...readObject(record.componentParams),
    ...readObject(record.newComponentParams),
  }
  const saved = (name: Exclude<keyof ComponentParams, 'functionType'>) =>
    String(record[name] || params[name] || '')
  const functionType = Number(record.functionType || params.functionType) || functionTypes.plain
  const hasColorList = functionType === functionTypes.colorList

  const colorFields = ['selectedVariantColor', 'appliedColor', 'variantColor'] as const
  const savedColor = firstColorIn(
    [...colorFields, ...(hasColorList ? (['selectedColor'] as const) : [])]
      .flatMap(name => [record[name], params[name]])
      .join(),
  )
  const savedCode = String(
    record.selectedVariantCode ||
      record.variantCode ||
      params.selectedVariantCode ||
      params.variantCode ||
      '',
  ).trim()
  const { variants, fallback } = variantsOf(record)
  const variant = findSavedVariant(variants, savedCode, savedColor) ?? fallback
  const wasSavedUntinted = isTintable({ functionType }) && params.selectedColor === ''
  const childSubCategory = saved('childSubCategory')

  return {
    ...record,
    id: record.id ?? record.componentId,
    functionType,
    variants,
    variant,
    // The variants of a custom makeup carry its template, not a texture.
    resourceUrl:
      functionType === functionTypes.custom
        ? params.resourceUrl || record.resourceUrl || ''
        : saved('resourceUrl') || variant.fileUrl || record.fileUrl || '',
    waterMapUrl: saved('waterMapUrl') || variant.waterMapUrl,
    maskUrl: saved('maskUrl') || variant.maskUrl,
    leftMaskUrl: saved('leftMaskUrl') || variant.leftMaskUrl,
    rightMaskUrl: saved('rightMaskUrl') || variant.rightMaskUrl,
    selectedVariantCode: savedCode || (hasColorList ? '' : variantKey(variant)),
    selectedColor: saved('selectedColor') || (wasSavedUntinted ? '' : savedColor),
    selectedMaskMode: record.selectedMaskMode || params.selectedMaskMode || 'both',
    childSubCategory,
    _parentTabName: params.parentTabName || (childSubCategory && record.subCategory) || '',
  }
}

/** The service sends a whole price in fen and one with a fraction in yuan. */
export function priceInFen(part: Pick<Part, 'price'>): number {
  const price = Number(part.price) || 0
  return Number.isInteger(price) ? price : Math.round(price * 100)
}
