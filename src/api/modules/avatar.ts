import { call, listCall, upload, type Flag, type Id, type LocalFile } from '../call'

export interface BaseModelRecord {
  /** The id of the group of parts that fit this model. */
  id: Id
  name: string
  previewUrl?: string
}

export interface AvatarVariantRecord {
  /** A label, one colour, or colours separated by commas. */
  code: string
  fileUrl: string
  waterMapUrl: string
  maskUrl: string
  leftMaskUrl: string
  rightMaskUrl: string
  previewUrl: string
}

/** What a user chose for a part. A draft keeps it in `componentParams`; older ones have it on the record. */
export interface ComponentParams {
  /** 1 plain, 2 and 3 tinted, 4 one of a list of colours, 5 one of several models, 6 the user's own makeup. */
  functionType?: number | string
  /** A GLB file or a texture. */
  resourceUrl?: string
  waterMapUrl?: string
  maskUrl?: string
  leftMaskUrl?: string
  rightMaskUrl?: string
  childSubCategory?: string
  parentTabName?: string
  selectedVariantCode?: string
  variantCode?: string
  selectedColor?: string
  selectedVariantColor?: string
  appliedColor?: string
  variantColor?: string
  selectedMaskMode?: 'left' | 'right' | 'both'
}

/** A part. The list call sends tabs and eye child tabs in the same form, with `id`, `name` and `status`. */
export interface AvatarComponentRecord extends ComponentParams {
  id?: Id
  name?: string
  /** "头部", "服装", "妆面" or "素体". */
  category?: string
  subCategory?: string
  /** Offered when absent or 1. */
  status?: number
  /** A whole number is fen, a number with a fraction yuan. */
  price?: number
  previewUrl?: string
  fileUrl?: string
  variant?: Partial<AvatarVariantRecord>
  variants?: Partial<AvatarVariantRecord>[]
  /** `ComponentParams` as JSON or as an object. */
  componentParams?: string | object
  /** Overrides `componentParams` key by key. */
  newComponentParams?: string | object
  /** JSON whose `code` lists the colours of a part without a variant code. */
  functionConfig?: string
}

/** Without `subCategory` it asks for the tabs of a category. */
export interface ComponentQuery {
  category: string
  groupId: string
  dollId?: string | null
  subCategory?: string
  childSubCategory?: string
  /** The ids of the head tabs that the makeup has to fit. */
  fitHeadIds?: Id[]
}

export interface AvatarDraftBody {
  /** Empty for a new design. */
  id: string
  previewImageUrl: string
  /** The object path of the user's own makeup. */
  resourceUrl: string
  name: string
  /** In fen. */
  totalPrice: number
  components: { componentId: Id; componentParams: string }[]
  groupId: string
  unityPayload: string
}

export type DraftComponent = AvatarComponentRecord & { componentId?: Id; componentName?: string }

type Aliases<Name extends string> = Partial<Record<Name, string>>

/** A saved design, and its order if it has one. */
export interface AvatarDraftRecord
  extends
    Aliases<'cover' | 'previewImageUrl' | 'previewImage'>,
    Aliases<'matchCode' | 'matchingCode' | 'shareCode' | 'draftCode' | 'password'>,
    Aliases<'productionStatus' | 'orderStatus' | 'dollStatus'>,
    Aliases<'createTime' | 'createDate'> {
  id: Id
  name?: string
  groupId?: Id
  resourceUrl?: string
  components?: DraftComponent[]
  /** In fen. */
  totalPrice?: number
  orderId?: string
  isPaid?: Flag
  updateDate?: string | number
  shippingCompany?: string
  shippingNo?: string
}

type SavedIds = Partial<Record<'id' | 'draftId' | 'orderId', Id>>
export type SavedDraft = Id | (SavedIds & { data?: SavedIds }) | null

/** The calls of the 3D editor; part of `api.createVud`. */
export const avatarCalls = {
  getComponentsHomeList: listCall<BaseModelRecord>()('POST /bjd/components/home/list'),
  getComponentsFisrtEditPage: listCall<AvatarComponentRecord, { id: string }>()(
    'POST /bjd/components/fisrt/editPage',
  ),
  getComponentsList: listCall<AvatarComponentRecord, ComponentQuery>()('POST /bjd/components/list'),
  getDrafts: listCall<AvatarDraftRecord>()('GET /bjd/drafts'),
  getDraftDetail: call<AvatarDraftRecord | null>()('GET /bjd/drafts/{draftId}'),
  /** Unlike `user.uploadImg`, it leaves a response without a path to the caller. */
  uploadPicture: upload<string | null>({ isRepeatable: true })('POST /user/image', (file: LocalFile) => ({
    file,
  })),
  saveBjdDrafts: call<SavedDraft, AvatarDraftBody>()('POST /bjd/drafts'),
  deleteDraft: call()('DELETE /bjd/drafts', (draftIds: Id[]) => draftIds), // for a later page
  /** Returns the id of the caller's copy. */
  copyShareCode: call<Id>()('POST /bjd/drafts/copy/{shareCode}'),
  /** The service, not the app, refuses an empty code. */
  copyEmptyShareCode: call<Id>()('POST /bjd/drafts/copy/'),
  generateOrderId: call<string>({ isRepeatable: true })('POST /bjd/order/generate/{draftId}'),
  /** The parts as they were ordered. */
  getDraftOrderDetail: call<{ components?: DraftComponent[] } | null>()('GET /bjd/drafts_order/{draftId}'),
}
