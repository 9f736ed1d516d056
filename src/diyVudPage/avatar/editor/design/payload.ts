import type { AvatarDraftBody } from '@/api/modules/avatar'
import { readObject } from '@/utils/format/values'
import { tintOf, type ConfiguredPart } from '../parts/configuration'
import {
  functionTypes,
  isCustomMakeup,
  isTextureResource,
  ownPictureOf,
  slotOf,
  tabOf,
  type Part,
} from '../parts/part'
import type { Design } from './design'

/** What a draft holds besides its parts. */
export interface DraftFields {
  /** Empty until the design is saved. */
  id: string
  groupId: string
  name: string
  /** The object path of the last custom makeup that was applied. */
  resourceUrl: string
}

const toModelComponent = (part: ConfiguredPart) => ({
  ...part,
  id: part.id!,
  name: part.name ?? '',
  category: part.category ?? '',
  subCategory: part.subCategory ?? '',
  slotKey: slotOf(part),
  tabName: tabOf(part),
  isTexture: isTextureResource(part.resourceUrl),
  price: Number(part.price) || 0,
  variantCode: part.selectedVariantCode,
  appliedColor: (part.functionType === functionTypes.tinted && tintOf(part)) || part.appliedColor,
})

/** The design as the service and the host read it. */
export const modelComponentsOf = (worn: ConfiguredPart[]) =>
  worn.filter(({ id }) => id != null && id !== '').map(toModelComponent)

function paramsOf(part: ReturnType<typeof toModelComponent>) {
  const own = readObject(part.componentParams)
  return {
    ...own,
    partType: part.tabName,
    category: part.category,
    subCategory: part.subCategory,
    childSubCategory: part.childSubCategory,
    resourceUrl: isCustomMakeup(part) ? ownPictureOf(part) : part.resourceUrl,
    waterMapUrl: part.waterMapUrl,
    maskUrl: part.maskUrl,
    leftMaskUrl: part.leftMaskUrl,
    rightMaskUrl: part.rightMaskUrl,
    functionType: part.functionType,
    variantCode: part.variantCode,
    // When read, this key wins over `variantCode`, so an old value must not stay.
    ...('selectedVariantCode' in own && { selectedVariantCode: part.variantCode }),
    selectedColor: part.selectedColor,
    selectedVariantColor: part.selectedVariantColor,
    appliedColor: part.appliedColor,
    selectedMaskMode: part.selectedMaskMode,
  }
}

const toDraftComponents = (parts: ReturnType<typeof modelComponentsOf>) =>
  parts.map(part => ({ componentId: part.id, componentParams: JSON.stringify(paramsOf(part)) }))

/** Everything that the user can change of a design. */
export interface DesignState extends Pick<DraftFields, 'name' | 'resourceUrl'> {
  /** Each with its configuration as its initial one. */
  parts: Part[]
}

export function buildDraftPayload(
  design: Design,
  fields: DraftFields,
  previewImageUrl: string,
): AvatarDraftBody {
  const components = modelComponentsOf(design.worn)
  const { totalPrice } = design
  return {
    ...fields,
    previewImageUrl,
    totalPrice,
    components: toDraftComponents(components),
    unityPayload: JSON.stringify({
      scene: 'avatar_detail',
      reason: 'save_draft',
      groupId: fields.groupId,
      draftId: fields.id,
      vudName: fields.name,
      componentCount: components.length,
      components,
      totalPrice,
      updatedAt: Date.now(),
    }),
  }
}
