import type { AvatarVariantRecord } from '@/api/modules/avatar'
import { readObject } from '@/utils/format/values'
import { ossImageUrl } from '@/utils/media/images'
import type { MaskMode } from '../../view/commands'
import {
  functionTypes,
  isBody,
  isCustomMakeup,
  isMakeup,
  isTextureResource,
  isTintable,
  type Part,
} from './part'
import { colorsIn, completeVariant, firstColorIn, variantKey } from './variants'

/** What the user chose for a part. */
export interface PartConfig {
  /** Empty when no variant is chosen. */
  variantCode: string
  selectedColor: string
  maskMode: MaskMode
}

/** A part with its configuration applied: the files and colours that the view gets and a draft saves. */
export interface ConfiguredPart extends Part {
  fileUrl: string
  selectedVariantColor: string
  /** The flat colour of the part's model. */
  appliedColor: string
}

/** A colour chip, a model tile or a skin swatch. */
export interface VariantOption {
  key: string
  variantCode: string
  color: string
  label: string
  previewUrl: string
}

const hasColorList = (part: Part) => part.functionType === functionTypes.colorList

/** Whether its variants stand for colours. */
export const hasColorVariants = (part: Part) =>
  hasColorList(part) || (isBody(part) && part.variants.length > 0)

export const firstAssetOf = (part: ConfiguredPart): string =>
  part.fileUrl || part.waterMapUrl || part.maskUrl || part.leftMaskUrl || part.rightMaskUrl

export const isModel = (part: Part) =>
  !!part.resourceUrl && !isTextureResource(part.resourceUrl) && !isMakeup(part)

export const tintOf = (part: Part): string => (isTintable(part) ? firstColorIn(part.selectedColor) : '')

export function variantOptions(part: Part): VariantOption[] {
  return part.variants.flatMap(variant => {
    const key = variantKey(variant)
    const colors = colorsIn(variant.code)
    const previewUrl = [variant.previewUrl, variant.waterMapUrl].find(url => url && url !== variant.fileUrl)
    const option = {
      key,
      variantCode: key,
      color: colors[0] ?? '',
      label: variant.code,
      previewUrl: previewUrl ?? (isTextureResource(variant.fileUrl) ? variant.fileUrl : ''),
    }
    return hasColorList(part) && colors.length
      ? colors.map(color => ({ ...option, color, key: `${key}__${color}` }))
      : option
  })
}

/** The key of the option that is chosen; empty for none. */
export function selectedOptionKey(part: ConfiguredPart): string {
  if (hasColorVariants(part) && !part.selectedVariantCode) return ''
  const color = hasColorList(part) && firstColorIn(part.selectedColor)
  return variantKey(part.variant) + (color ? `__${color}` : '')
}

export const initialConfig = (part: Part): PartConfig => ({
  variantCode: part.selectedVariantCode,
  selectedColor:
    part.selectedColor || (part.functionType === functionTypes.tinted ? firstColorIn(part.variant.code) : ''),
  maskMode: part.selectedMaskMode,
})

function filesOf(part: Part, variant: AvatarVariantRecord) {
  const { waterMapUrl, maskUrl, leftMaskUrl, rightMaskUrl } = part
  if (isCustomMakeup(part)) {
    const fallback = [part.fileUrl, variant.fileUrl, variant.waterMapUrl].find(
      url => url && isTextureResource(url),
    )
    return {
      fileUrl: ossImageUrl(part.resourceUrl || fallback),
      waterMapUrl,
      maskUrl,
      leftMaskUrl,
      rightMaskUrl,
    }
  }
  return {
    fileUrl: variant.fileUrl || part.resourceUrl,
    waterMapUrl: variant.waterMapUrl || waterMapUrl,
    maskUrl: variant.maskUrl || maskUrl,
    leftMaskUrl: variant.leftMaskUrl || leftMaskUrl,
    rightMaskUrl: variant.rightMaskUrl || rightMaskUrl,
  }
}

/** One rule for applying a part and for loading it from a draft, so that a design comes back as it was. */
function colorOf(part: Part, chosen: Part): string {
  const selected = firstColorIn(chosen.selectedColor)
  const ofVariant = firstColorIn(chosen.variant.code)
  if (hasColorList(part)) {
    const listed = part.variants[0]?.code || (readObject(part.functionConfig).code as string | undefined)
    return selected || ofVariant || firstColorIn(listed)
  }
  if (isTintable(part)) return (isModel(chosen) && selected) || ofVariant
  return ofVariant || selected
}

export function configurePart(
  part: Part,
  { variantCode, selectedColor, maskMode }: PartConfig,
): ConfiguredPart {
  const variant =
    hasColorVariants(part) && !variantCode
      ? completeVariant()
      : (part.variants.find(variant => variantKey(variant) === variantCode) ?? part.variant)
  const files = filesOf(part, variant)
  const selectedVariantColor =
    (hasColorList(part) && firstColorIn(selectedColor)) || firstColorIn(variant.code)
  const chosen = {
    ...part,
    ...files,
    resourceUrl: files.fileUrl,
    variant,
    selectedVariantCode: variantCode,
    selectedColor: selectedColor || (hasColorList(part) ? selectedVariantColor : ''),
    selectedVariantColor,
    selectedMaskMode: maskMode,
  }
  return { ...chosen, appliedColor: colorOf(part, chosen) }
}
