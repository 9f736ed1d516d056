import { t } from '@/texts'
import { ossImageUrl } from '@/utils/media/images'
import { hasColorVariants } from '../parts/configuration'
import { functionTypes, isCustomMakeup, isTintable, ownPictureOf, type Part } from '../parts/part'

export const pictureOf = (part: Part) => ossImageUrl(ownPictureOf(part) || part.previewUrl)

/** What the user may choose for the part; empty when there is nothing. */
export function functionLabelOf(part: Part): string {
  if (isCustomMakeup(part)) return t('avatarBuilder.custom.badge')
  if (isTintable(part)) return t('avatarBuilder.functionTypeColorable')
  if (part.functionType === functionTypes.colorList) return t('avatarBuilder.functionTypeColorVariant')
  if (part.functionType === functionTypes.modelList && part.variants.length)
    return t('avatarBuilder.functionTypeModelVariant')
  return hasColorVariants(part) ? t('avatarBuilder.functionTypeNormal') : ''
}
