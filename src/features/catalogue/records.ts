import type { Id } from '@/api/call'
import type {
  EntryRecord,
  GoodsItemRecord,
  PlanRecord,
  PlanSaleStatus,
  PlanSpecs,
  Price,
  SalesChannelRecord,
} from '@/api/modules/catalogue'
import { t } from '@/texts'

export const entryKey = ({ id }: { id: Id }) => String(id)

/** Trims the texts and joins those that are not empty. */
export const joinTexts = (texts: (string | undefined)[] | undefined, separator = ' · ') =>
  (texts ?? [])
    .map(text => text?.trim())
    .filter(Boolean)
    .join(separator)

/** The cover and then the other pictures, each once. An entry without any has one empty place. */
export function galleryOf({ coverUrl, images }: EntryRecord): string[] {
  const paths = [...new Set([coverUrl ?? '', ...(images ?? [])])].filter(Boolean)
  return paths.length ? paths : ['']
}

export function formatGoodsPrice(price?: Price): string {
  const yuan = Number(price ?? NaN)
  return Number.isFinite(yuan) ? yuan.toFixed(Number.isInteger(yuan) ? 0 : 2) : '--'
}

/** The highest price and the lowest of 30 days; each is empty unless it adds something to `priceMin`. */
export function otherPrices({ priceMin, priceMax, priceLow30 }: GoodsItemRecord) {
  if (priceMin == null) return { max: '', low30: '' }
  return {
    max: priceMax != null && Number(priceMax) !== Number(priceMin) ? formatGoodsPrice(priceMax) : '',
    low30: priceLow30 != null && Number(priceLow30) < Number(priceMin) ? formatGoodsPrice(priceLow30) : '',
  }
}

export const saleStatusKeys: Record<PlanSaleStatus, string> = {
  ON_SALE: 'avatarSelect.saleOnSale',
  PRE_SALE: 'avatarSelect.salePreSale',
  OFF_SALE: 'avatarSelect.saleOffSale',
}

export function saleStatusText({ saleStatus }: PlanRecord): string {
  const key = saleStatusKeys[saleStatus?.toUpperCase() as PlanSaleStatus]
  return key ? t(key) : ''
}

export interface SpecRow<Key = string> {
  key: Key
  label: string
  value: string
}

const specRows = <Key extends string>(
  labelKeys: Record<Key, string>,
  values: Partial<Record<NoInfer<Key>, string>>,
): SpecRow<Key>[] =>
  (Object.keys(labelKeys) as Key[])
    .map(key => ({ key, label: t(labelKeys[key]), value: values[key]?.trim() ?? '' }))
    .filter(({ value }) => value)

const planSpecFields: Record<keyof PlanSpecs, string> = {
  series: 'avatarSelect.planSeries',
  scale: 'avatarSelect.planScale',
  productType: 'avatarSelect.planType',
  styleSpec: 'avatarSelect.planStyleSpec',
  sizeDesc: 'avatarSelect.planSize',
  features: 'avatarSelect.planFeatures',
  wigType: 'avatarSelect.planWig',
  releaseMonth: 'avatarSelect.planReleaseMonth',
}

const goodsSpecFields = {
  scales: 'avatarSelect.itemSpecScales',
  headSize: 'avatarSelect.itemSpecHeadSize',
  material: 'avatarSelect.itemSpecMaterial',
  colorCode: 'avatarSelect.itemSpecColor',
}

export const planSpecRows = (plan: PlanRecord) => specRows(planSpecFields, plan)
export const goodsSpecRows = (item: GoodsItemRecord) =>
  specRows(goodsSpecFields, { ...item, scales: joinTexts(item.scales) })

export type Brand = 'XHS' | 'TAOBAO'

export function goodsChannelBrand({ platform, platformLabel }: SalesChannelRecord): Brand | undefined {
  const code = platform?.trim().toUpperCase()
  if (code === 'XHS' || /小红书|xiaohongshu/i.test(platformLabel ?? '')) return 'XHS'
  if (code === 'TAOBAO' || /淘宝|taobao/i.test(platformLabel ?? '')) return 'TAOBAO'
}

/** Only the first channel of a brand counts, even if it has no link. */
export const channelOf = ({ channels }: GoodsItemRecord, brand: Brand) =>
  channels?.find(channel => goodsChannelBrand(channel) === brand)

export const primaryChannel = ({ channels }: GoodsItemRecord) =>
  channels?.find(({ price }) => price != null) ?? channels?.at(0)
