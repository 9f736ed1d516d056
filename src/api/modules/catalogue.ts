import { call, listCall, pageCall, type Id, type PageQuery } from '../call'

/** Yuan, as a number or as its digits. */
export type Price = number | string | null

/** What plans and goods have in common. A list may leave out whatever its cards do not show. */
export interface EntryRecord {
  id: Id
  name?: string
  /** Object paths or URLs. */
  coverUrl?: string
  images?: string[]
  description?: string
  commentCount?: number
}

/** The links may lack a scheme. */
export interface PlannerRecord {
  id: Id
  name?: string
  xhsUrl?: string
  taobaoUrl?: string
}

export type PlanSaleStatus = 'ON_SALE' | 'PRE_SALE' | 'OFF_SALE'

export interface PlanSpecs {
  series: string
  scale: string
  productType: string
  styleSpec: string
  sizeDesc: string
  features: string
  /** The hair crafts, joined by " / ". */
  wigType: string
  /** YYYY-MM */
  releaseMonth: string
}

/** The announcement of a line of dolls. */
export interface PlanRecord extends EntryRecord, Partial<PlanSpecs> {
  /** A `PlanSaleStatus` in any letter case. */
  saleStatus?: string
  planner?: PlannerRecord | null
}

export interface PlanUpdateRecord {
  id?: Id
  stage?: string
  title?: string
  content?: string
  publishTime?: string
  sourceUrl?: string
  images?: string[]
}

export interface SalesChannelRecord {
  /** XHS, TAOBAO, QUENV (the app's own market) or another code. */
  platform?: string
  platformLabel?: string
  url?: string
  price?: Price
}

/** A picture of a doll that wears the goods. */
export interface ShowcaseRecord {
  id: Id
  imageUrl?: string
  caption?: string
}

export interface GoodsItemRecord extends EntryRecord {
  category?: string
  categoryLabel?: string
  craft?: string
  scales?: string[]
  headSize?: string
  material?: string
  colorCode?: string
  tags?: string[]
  maker?: string
  priceMin?: Price
  priceMax?: Price
  /** The lowest price of the last 30 days. */
  priceLow30?: Price
  channels?: SalesChannelRecord[]
  showcases?: ShowcaseRecord[]
  showcaseTotal?: number
  sourceUrl?: string
  watching?: boolean
}

/** An empty text filters nothing. */
export interface CatalogueFilters {
  keyword: string
  scale: string
  /** Goods only, as is the sort by price. */
  category?: string
  sort: 'DEFAULT' | 'LATEST' | 'PRICE_ASC'
}

export interface PlanFeedback {
  targetType: 'PLAN' | 'PLANNER'
  targetId: string
  /** Empty for a planner. */
  fieldKey: keyof PlanSpecs | ''
  content: string
  contact: string
}

export interface PlanEntrySubmission extends PlanSpecs {
  name: string
  plannerName: string
  plannerXhsUrl: string
  plannerTaobaoUrl: string
  saleStatus: PlanSaleStatus
  coverUrl: string
  images: string[]
  sourceUrl: string
  remark: string
  contact: string
}

export interface ItemEntrySubmission {
  name: string
  category: string
  sourceLinks: { url: string }[]
  images: string[]
  /** A correction names its entry here, in a first line such as "[修订娃物词条 #1024]". */
  remark: string
  contact: string
}

export interface EntrySubmissionRecord {
  id: Id
  name?: string
  /** PENDING, ADOPTED or REJECTED. */
  status?: string
  reviewRemark?: string
  sourceLinks?: { url: string }[]
}

type ListQuery = CatalogueFilters & PageQuery

/** The calls of `createVud` for plans and goods. Reading needs no login. */
export const catalogueCalls = {
  getPlans: pageCall<PlanRecord, ListQuery>()('POST /bjd/plans'),
  getPlanScales: listCall<string>()('GET /bjd/plans/scales'),
  getPlanDetail: call<PlanRecord | null>()('GET /bjd/plans/detail/{planId}'),
  getPlanUpdates: pageCall<PlanUpdateRecord>()('GET /bjd/plans/{planId}/updates'),
  submitPlanFeedback: call<void, PlanFeedback>()('POST /bjd/plans/feedback'),
  submitPlanEntry: call<void, PlanEntrySubmission>()('POST /bjd/plans/submission'),
  getMyPlanSubmissions: listCall<EntrySubmissionRecord>()('GET /bjd/plans/submission/mine'),

  getItems: pageCall<GoodsItemRecord, ListQuery>()('POST /bjd/items'),
  getItemCategories: listCall<{ code: string; label: string }>()('GET /bjd/items/categories'),
  getItemScales: listCall<string>()('GET /bjd/items/scales'),
  getItemDetail: call<GoodsItemRecord | null>()('GET /bjd/items/detail/{itemId}'),
  toggleItemFavorite: call<void, { type: 'WATCH'; on: boolean }>()('POST /bjd/items/{itemId}/favorite'),
  submitItemEntry: call<void, ItemEntrySubmission>()('POST /bjd/items/submission'),
  getMyItemSubmissions: listCall<EntrySubmissionRecord>()('GET /bjd/items/submission/mine'),
}
