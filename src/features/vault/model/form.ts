/*
 * Carries an item into an editable form and from there into the record that is saved.
 * `vaultItemToForm` fills the sections, with defaults where the item has nothing, and lists in
 * `modules` those that hold data; `vaultFormToPayload` goes by that list, so the values of an
 * unlisted section are not sent. `changeVaultItem` runs both on a fresh item, so a field that
 * either of them drops is missing from what even a small change saves. Amounts stay in yuan in the
 * form and become fen in the payload.
 */
import type { Id } from '@/api/call'
import type { VaultItemPayload, VaultStatus } from '@/api/modules/vault'
import { toSlashDate } from './dates'
import { needsDeadline } from './deadline'
import {
  deriveVaultModules,
  hasBuyInfo,
  maxAlbumPhotos,
  maxPhotos,
  type MoneyPart,
  type Payments,
  type VaultItem,
  type VaultMakeupEntry,
  type VaultMaking,
  type VaultSale,
} from './item'
import { sumYuan, yuanToFen, type Amount } from './money'
import { dollCategory, type VaultModule } from './options'

/** Every section is always there; `modules` says which of them are saved. */
export interface VaultItemForm {
  name: string
  cat: string
  st: VaultStatus
  etaDate: string
  /**
   * Can be filled for a doll or a sold item, but the payload then sends an empty list.
   */
  dollIds: Id[]
  agentId: string
  agentName: string
  modules: VaultModule[]
  maker: string
  note: string
  tags: Record<string, string>
  images: string[]
  wantSwap: boolean
  buy: Payments<MoneyPart, Amount> & { date: string; method: string }
  making: VaultMaking<Amount>
  sell: VaultSale<Amount>
  makeup: VaultMakeupEntry<Amount>[]
}

/**
 * Builds new objects on each call, so editing one form leaves the defaults of the next alone.
 */
export const emptyVaultForm = (): VaultItemForm => ({
  name: '',
  cat: dollCategory,
  st: 'own',
  etaDate: '',
  dollIds: [],
  agentId: '',
  agentName: '',
  modules: ['购买'],
  maker: '',
  note: '',
  tags: {},
  images: [],
  wantSwap: false,
  buy: {
    date: '',
    method: '转账',
    full: '',
    fullPaid: false,
    deposit: '',
    depositPaid: false,
    balance: '',
    balancePaid: false,
    shipping: '',
    shippingPaid: false,
    other: '',
    otherPaid: false,
  },
  making: {
    type: '代工',
    step: 0,
    workshop: '',
    orderDate: '',
    etaDate: '',
    fee: '',
    deposit: '',
    depositPaid: true,
    balance: '',
    balancePaid: false,
  },
  sell: { date: '', platform: '', buyer: '', price: '', shipping: '', fee: '' },
  makeup: [],
})

/** Lays the values over an empty section; a 0 or an empty text leaves the section's default in place. */
export const fillSection = <Section extends object>(empty: Section, values?: Partial<Section>): Section => ({
  ...empty,
  ...Object.fromEntries(Object.entries(values ?? {}).filter(([, value]) => value || value === false)),
})

/**
 * Lists and tags are copied so that edits leave the item alone. A makeup entry still shares its
 * `album` array with the item, so replace that array instead of changing it in place.
 */
export function vaultItemToForm(item: VaultItem): VaultItemForm {
  const empty = emptyVaultForm()
  const { name, etaDate, agentId, agentName, maker, note, wantSwap } = item
  const modules = deriveVaultModules(item)
  // A pay method on its own is no section for `deriveVaultModules`; without this line it would be
  // saved as an empty text.
  if (hasBuyInfo(item) && !modules.includes('购买')) modules.unshift('购买')
  return {
    name,
    etaDate,
    agentId,
    agentName,
    maker,
    note,
    wantSwap,
    cat: item.cat || empty.cat,
    st: item.st || empty.st,
    dollIds: [...item.dollIds],
    tags: { ...item.tags },
    images: [...item.images],
    modules,
    buy: fillSection(empty.buy, { ...item.amounts, date: item.buyDate, method: item.payMethod }),
    making: fillSection(empty.making, item.making),
    sell: fillSection(empty.sell, item.sell),
    makeup: item.makeup.map(entry => ({ ...entry })),
  }
}

export function vaultFormToPayload(form: VaultItemForm): VaultItemPayload {
  const has = (module: VaultModule) => form.modules.includes(module)
  const { making, sell } = form
  // The default method has to be cleared: otherwise an item without a purchase would be saved with
  // '转账', and `hasBuyInfo` would then report one.
  const buy = has('购买') ? form.buy : { ...emptyVaultForm().buy, method: '' }
  // Empty entries are removed before the cut, so they take up none of the 9 places.
  const images = form.images.filter(Boolean).slice(0, maxPhotos)
  const isDoll = form.cat === dollCategory
  const payload: VaultItemPayload = {
    name: form.name.trim(),
    category: form.cat,
    status: form.st,
    etaDate: needsDeadline(form.st) ? toSlashDate(form.etaDate) : '',
    wantSwap: form.wantSwap,
    maker: form.maker,
    note: form.note,
    tags: form.tags,
    images,
    coverImage: images[0] ?? '',
    dollIds: isDoll || form.st === 'sold' ? [] : form.dollIds,
    agentId: isDoll ? form.agentId : '',
    buyDate: buy.date,
    payMethod: buy.method,
    fullFen: yuanToFen(buy.full),
    fullPaid: !!buy.fullPaid,
    depositFen: yuanToFen(buy.deposit),
    depositPaid: !!buy.depositPaid,
    balanceFen: yuanToFen(buy.balance),
    balancePaid: !!buy.balancePaid,
    shippingFen: yuanToFen(buy.shipping),
    shippingPaid: !!buy.shippingPaid,
    otherFen: yuanToFen(buy.other),
    otherPaid: !!buy.otherPaid,
  }
  // Unlike the purchase, whose fields are sent in any case, this section is left out as a whole
  // when it isn't listed.
  if (has('制作'))
    payload.making = {
      type: making.type,
      step: making.step || 0,
      workshop: making.workshop,
      orderDate: toSlashDate(making.orderDate),
      etaDate: toSlashDate(making.etaDate),
      feeFen: yuanToFen(making.fee),
      depositFen: yuanToFen(making.deposit),
      depositPaid: making.depositPaid,
      balanceFen: yuanToFen(making.balance),
      balancePaid: making.balancePaid,
    }
  if (has('出手'))
    payload.sell = {
      date: sell.date,
      platform: sell.platform,
      buyer: sell.buyer,
      priceFen: yuanToFen(sell.price),
      shippingFen: yuanToFen(sell.shipping),
      feeFen: yuanToFen(sell.fee),
    }
  // The fee is the sum without shipping: a deposit of 100 and a balance of 200 give 300 yuan, sent
  // as 30000 fen. An older entry's single fee was read as its deposit, so with no full amount the
  // sum gives the same fee again.
  if (has('妆容') && form.makeup.length)
    payload.makeup = form.makeup.map(entry => ({
      id: entry.id,
      artist: entry.artist,
      fromDate: toSlashDate(entry.from),
      toDate: toSlashDate(entry.to),
      duration: entry.duration,
      days: entry.days,
      feeFen: yuanToFen(sumYuan([entry.full, entry.deposit, entry.balance])),
      fullFen: yuanToFen(entry.full),
      fullPaid: entry.fullPaid,
      depositFen: yuanToFen(entry.deposit),
      depositPaid: entry.depositPaid,
      balanceFen: yuanToFen(entry.balance),
      balancePaid: entry.balancePaid,
      shippingFen: yuanToFen(entry.shipping),
      shippingPaid: entry.shippingPaid,
      current: entry.current,
      album: entry.album.filter(Boolean).slice(0, maxAlbumPhotos),
    }))
  return payload
}
