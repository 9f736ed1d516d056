import type { Id } from '@/api/call'
import type { MakeupRecord, MakingRecord, SellRecord, VaultItemRecord } from '@/api/modules/vault'
import { isOn } from '@/utils/format/values'
import { toDashDate } from './dates'
import { deadlineOf, type Deadline } from './deadline'
import { fenToYuan } from './money'
import type { VaultModule } from './options'

export const maxPhotos = 9
export const maxAlbumPhotos = 3

export const buyParts = ['full', 'deposit', 'balance', 'shipping', 'other'] as const
export const makeupParts = ['full', 'deposit', 'balance', 'shipping'] as const
export const makingParts = ['deposit', 'balance'] as const
export type MoneyPart = (typeof buyParts)[number]

/** Amounts in yuan, each with its paid flag: `deposit` and `depositPaid`. */
export type Payments<Part extends MoneyPart, Yuan = number> = Record<Part, Yuan> &
  Record<`${Part}Paid`, boolean>

export type VaultMaking<Yuan = number> = Payments<(typeof makingParts)[number], Yuan> & {
  type: string
  step: number
  workshop: string
  orderDate: string
  etaDate: string
  fee: Yuan
}

export type VaultMakeupEntry<Yuan = number> = Payments<(typeof makeupParts)[number], Yuan> & {
  id?: Id
  artist: string
  /** The day it was or will be finished. */
  from: string
  /** The day it was wiped. */
  to: string
  /** Days of work before `from`. */
  duration: number | string
  /** Days worn when it was last saved. */
  days: number
  current: boolean
  album: string[]
}

export interface VaultSale<Yuan = number> {
  date: string
  platform: string
  buyer: string
  price: Yuan
  shipping: Yuan
  fee: Yuan
}

/** An item as pages show it: amounts in yuan, dates with dashes, no missing texts. */
export interface VaultItem extends Deadline {
  id: Id
  name: string
  cat: string
  etaDate: string
  /** The service's own words for what the item waits for. */
  node: string
  maker: string
  note: string
  tags: Record<string, string>
  wantSwap: boolean
  images: string[]
  coverImage: string
  /** The doll items that this one belongs to. */
  dollIds: Id[]
  dollNames: string[]
  agentId: string
  agentName: string
  buyDate: string
  payMethod: string
  amounts: Payments<MoneyPart>
  making?: VaultMaking
  sell?: VaultSale
  makeup: VaultMakeupEntry[]
  /** Only the list entry is known yet, so sections may be missing. */
  isPartial?: boolean
  /** The service has refused the details; the next load asks again. */
  detailsFailed?: boolean
}

/** Ids arrive as numbers from the service and as texts from a URL. */
export const sameId = (a: Id | undefined, b: Id | undefined) => String(a) === String(b)

/** Without a doll, all items. */
export const itemsOfDoll = (items: VaultItem[], dollId?: string) =>
  dollId ? items.filter(item => item.dollIds.some(id => sameId(id, dollId))) : items

export function normalizeVaultItem(record: VaultItemRecord): VaultItem {
  const photos = (record.images ?? []).filter(Boolean).slice(0, maxPhotos)
  const images = photos.length || !record.coverImage ? photos : [record.coverImage]
  const dolls = (record.status !== 'sold' && record.dolls) || []
  return {
    ...deadlineOf(record),
    id: record.id,
    name: record.name ?? '',
    cat: record.category ?? '',
    etaDate: toDashDate(record.etaDate),
    node: record.node ?? '',
    maker: record.maker ?? '',
    note: record.note ?? '',
    tags: record.tags ?? {},
    wantSwap: isOn(record.wantSwap),
    images,
    coverImage: images[0] ?? '',
    dollIds: dolls.map(({ id }) => id),
    dollNames: dolls.map(({ name }) => name).filter(Boolean),
    agentId: record.agentId ?? '',
    agentName: record.agentName ?? '',
    buyDate: record.buyDate ?? '',
    payMethod: record.payMethod ?? '',
    amounts: {
      full: fenToYuan(record.fullFen),
      fullPaid: isOn(record.fullPaid),
      deposit: fenToYuan(record.depositFen),
      depositPaid: isOn(record.depositPaid),
      balance: fenToYuan(record.balanceFen),
      balancePaid: isOn(record.balancePaid),
      shipping: fenToYuan(record.shippingFen),
      shippingPaid: isOn(record.shippingPaid),
      other: fenToYuan(record.otherFen),
      otherPaid: isOn(record.otherPaid),
    },
    making: record.making ? normalizeMaking(record.making) : undefined,
    sell: record.sell ? normalizeSale(record.sell) : undefined,
    makeup: (record.makeup ?? []).map(normalizeMakeup),
  }
}

const normalizeMaking = (record: MakingRecord): VaultMaking => ({
  type: record.type ?? '',
  step: record.step ?? 0,
  workshop: record.workshop ?? '',
  orderDate: toDashDate(record.orderDate),
  etaDate: toDashDate(record.etaDate),
  fee: fenToYuan(record.feeFen),
  deposit: fenToYuan(record.depositFen),
  depositPaid: isOn(record.depositPaid ?? true),
  balance: fenToYuan(record.balanceFen),
  balancePaid: isOn(record.balancePaid),
})

const normalizeSale = (record: SellRecord): VaultSale => ({
  date: record.date ?? '',
  platform: record.platform ?? '',
  buyer: record.buyer ?? '',
  price: fenToYuan(record.priceFen),
  shipping: fenToYuan(record.shippingFen),
  fee: fenToYuan(record.feeFen),
})

function normalizeMakeup(record: MakeupRecord): VaultMakeupEntry {
  // Older entries have one fee instead of a deposit and a balance.
  const isOlder = record.depositFen == null && record.balanceFen == null
  return {
    id: record.id,
    artist: record.artist ?? '',
    from: toDashDate(record.fromDate),
    to: toDashDate(record.toDate),
    duration: record.duration ?? '',
    days: record.days ?? 0,
    full: fenToYuan(record.fullFen),
    fullPaid: isOn(record.fullPaid ?? true),
    deposit: fenToYuan(isOlder ? record.feeFen : record.depositFen),
    depositPaid: isOn(record.depositPaid ?? true),
    balance: fenToYuan(record.balanceFen),
    balancePaid: isOn(record.balancePaid),
    shipping: fenToYuan(record.shippingFen),
    shippingPaid: isOn(record.shippingPaid ?? true),
    current: isOn(record.current),
    album: (record.album ?? []).filter(Boolean).slice(0, maxAlbumPhotos),
  }
}

/** A pay method can stand alone, without a date or an amount. */
export const hasBuyInfo = (item: VaultItem) => !!item.payMethod || deriveVaultModules(item).includes('购买')

export function deriveVaultModules(item: VaultItem): VaultModule[] {
  const modules: VaultModule[] = []
  if (item.buyDate || buyParts.some(part => item.amounts[part] > 0)) modules.push('购买')
  if (item.makeup.length) modules.push('妆容')
  if (item.making) modules.push('制作')
  if (item.sell) modules.push('出手')
  return modules
}
