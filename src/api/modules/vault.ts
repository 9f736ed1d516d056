import { call, listCall, transcribe, uploadImage, type Flag, type Id } from '../call'

/** Every field may be missing or null in a reply. */
type Loose<Fields> = {
  [Name in keyof Fields]?: (Fields[Name] extends boolean ? Flag : Fields[Name]) | null
}

export type VaultStatus = 'own' | 'ship' | 'make' | 'post' | 'tail' | 'unsold' | 'sold'

/** Amounts in whole fen, each with its paid flag: `depositFen` and `depositPaid`. */
type Payments<Part extends string> = Record<`${Part}Fen`, number> & Record<`${Part}Paid`, boolean>

interface Making extends Payments<'deposit' | 'balance'> {
  type: string
  step: number
  workshop: string
  /** YYYY/MM/DD, as are `etaDate` and the dates of a makeup. */
  orderDate: string
  etaDate: string
  feeFen: number
}

interface Makeup extends Payments<'full' | 'deposit' | 'balance' | 'shipping'> {
  artist: string
  fromDate: string
  toDate: string
  duration: number | string
  days: number
  feeFen: number
  current: boolean
  album: string[]
}

interface Sale {
  date: string
  platform: string
  buyer: string
  priceFen: number
  shippingFen: number
  feeFen: number
}

interface ItemFields extends Payments<'full' | 'deposit' | 'balance' | 'shipping' | 'other'> {
  name: string
  category: string
  /** The deadline of the statuses post and tail. */
  etaDate: string
  maker: string
  note: string
  tags: Record<string, string>
  wantSwap: boolean
  images: string[]
  coverImage: string
  agentId: string
  buyDate: string
  payMethod: string
}

/** Replaces the whole item: a section that is left out is deleted. */
export interface VaultItemPayload extends ItemFields {
  status: VaultStatus
  dollIds: Id[]
  making?: Making
  sell?: Sale
  makeup?: (Makeup & { id?: Id })[]
}

export type MakingRecord = Loose<Making & { etaDays: number }>
export type MakeupRecord = Loose<Makeup> & { id?: Id }
export type SellRecord = Loose<Sale>

export interface VaultItemRecord extends Loose<ItemFields> {
  id: Id
  status: VaultStatus
  /** Days left to the deadline, negative when overdue. */
  etaDays?: number | null
  node?: string | null
  agentName?: string | null
  dolls?: { id: Id; name: string }[] | null
  making?: MakingRecord | null
  sell?: SellRecord | null
  makeup?: MakeupRecord[] | null
}

export interface VaultCategory {
  id: Id
  name: string
  color: string
  sort: number
  itemCount: number
}
type CategoryPayload = Pick<VaultCategory, 'name' | 'color'>

export type VaultDollRecord = { id: Id; itemCount?: number } & Loose<
  Record<'name' | 'headMold' | 'skin' | 'avatarUrl' | 'agentId' | 'agentName', string>
>

export interface WatchPayload {
  name: string
  kind: string
  state: string
  priority: string
  image: string
  channel: string
  channelLink: string
  /** Free text. */
  expectTime: string
  /** YYYY-MM-DD HH:MM:SS, or empty. */
  expectDate: string
  done: boolean
  /** The release plan that the entry was made from. */
  planId?: Id
}

export type WatchRecord = { id: Id; instock?: Flag; itemId?: Id | null } & Loose<
  WatchPayload & { imagePath: string; coverImage: string; screenshot: string; images: string[] }
>

export interface VaultCoverRecord {
  /** 0 or missing for the whole vault. */
  dollItemId?: Id | null
  image: string
}

export type SmartFillModule = 'buy' | 'makeup' | 'making' | 'sell'
/** Proposed values by the keys of the form's section. */
export type SmartFillValues = Record<string, string | number | boolean | null>
export interface SmartFillIssue {
  code: string
  field?: string
}
export interface SmartFillResult {
  /** For makeup, one record for each entry. */
  values?: SmartFillValues | SmartFillValues[] | null
  issues?: SmartFillIssue[] | null
}

export const vault = {
  overview: call()('GET /vault/overview'), // for a later page
  items: listCall<VaultItemRecord>()('GET /vault/items'),
  todo: listCall<VaultItemRecord>()('GET /vault/items/todo'),
  item: call<VaultItemRecord | null>()('GET /vault/items/{id}'),
  createItem: call<Id, VaultItemPayload>()('POST /vault/items'),
  updateItem: call<void, VaultItemPayload>()('PUT /vault/items/{id}'),
  deleteItem: call<void>()('DELETE /vault/items/{id}'),
  copyItem: call<Id>()('POST /vault/items/{id}/copy'),
  moveItem: call()('POST /vault/items/{id}/move', (dollIds: Id[]) => ({ dollIds })), // for a later page
  changeStatus: call<void>()('PUT /vault/items/{id}/status', (status: VaultStatus, etaDate: string = '') => ({
    status,
    etaDate,
  })),
  changeCategory: call<void>()('PUT /vault/items/{id}/category', (category: string) => ({ category })),
  parseForm: call<SmartFillResult | null, { module: SmartFillModule; text: string; timeZone: string }>({
    isRepeatable: true,
  })('POST /vault/form/parse'),
  transcribeFormAudio: transcribe('POST /vault/form/transcribe'),

  dolls: listCall<VaultDollRecord>()('GET /vault/dolls'),
  createDoll: call()('POST /vault/dolls'), // for a later page
  updateDoll: call()('PUT /vault/dolls/{id}'), // for a later page
  categories: listCall<Loose<VaultCategory> & { id: Id }>()('GET /vault/categories'),
  createCategory: call<void, CategoryPayload>()('POST /vault/categories'),
  updateCategory: call<void, CategoryPayload>()('PUT /vault/categories/{id}'),
  deleteCategory: call<void>()('DELETE /vault/categories/{id}'),

  watchlist: listCall<WatchRecord>()('GET /vault/watchlist'),
  watchByPlan: call<WatchRecord | null>()('GET /vault/watchlist/plan/{planId}'),
  createWatch: call<Id, WatchPayload>()('POST /vault/watchlist'),
  updateWatch: call<void, WatchPayload>()('PUT /vault/watchlist/{id}'),
  deleteWatch: call<void>()('DELETE /vault/watchlist/{id}'),
  importWatch: call<Id | null>()('POST /vault/watchlist/{id}/import'),

  signImages: call<Record<string, string> | null>({ isRead: true })(
    'POST /vault/image/sign',
    (paths: string[]) => ({
      paths,
    }),
  ),
  uploadImage: uploadImage('POST /vault/upload', (itemId?: Id) => ({ itemId })),
  covers: listCall<VaultCoverRecord>()('GET /vault/covers'),
  /** No doll means the whole vault; no image takes the cover away. */
  setCover: call<void>()(
    'PUT /vault/cover',
    ({ dollItemId = 0, image = '' }: { dollItemId?: number; image?: string }) => ({ dollItemId, image }),
  ),
}
