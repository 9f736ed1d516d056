/*
 * Keeps the outfit designs of all users in one store and takes them from draft to paid order. A
 * design is saved or copied by match code, then generateOrderId gives it an order number, by which
 * dollGoods finds its price and the callback that marks it paid. Stored parts are resolved into
 * full records only when toRecord answers a request.
 */
import { randomInt } from 'node:crypto'
import type { AvatarDraftBody, AvatarDraftRecord, DraftComponent } from '../../src/api/modules/avatar'
import { dateTimeOf } from '../dates'
import type { Goods } from '../payment/goods'
import { byId } from '../records'
import { Refusal, type Call } from '../service'
import { slice, type UserScope } from '../state'
import { findPart, startingParts } from '../studio/catalogue'
import { sampleDrafts } from './sample-drafts'

type SavedParts = AvatarDraftBody['components']

export interface Draft extends Omit<AvatarDraftRecord, 'components'> {
  id: string
  userId: number
  /** A sample has none until it is saved, and wears the parts of its base model. */
  components?: SavedParts
  /** A sample from before the eyes had child tabs. */
  hasOldEyes?: boolean
  /** The parts when the order number was made. */
  orderedComponents?: SavedParts
}

/** The designs of all users, the newest first: a match code finds another user's. */
const draftsOf = slice(() => ({ drafts: sampleDrafts(), lastId: 7100, lastOrder: 0 }))

export const ownDrafts = (scope: UserScope) =>
  draftsOf(scope).drafts.filter(({ userId }) => userId === scope.user.id)

/** A part's URLs depend on the request's origin, so a draft keeps only its id and parameters. */
export const resolveParts = (call: Pick<Call, 'context'>, saved: SavedParts = []): DraftComponent[] =>
  saved.map(entry => ({ ...findPart(call, String(entry.componentId)), ...entry }))

const withOldEyes = (part: DraftComponent) =>
  part.childSubCategory === '眼珠' ? { ...part, childSubCategory: undefined } : part

/**
 * Leaves the store's own fields out of the record. The old eyes show only while a sample has no
 * saved parts; once saved, it shows its own.
 */
export function toRecord(call: Pick<Call, 'context'>, draft: Draft): AvatarDraftRecord {
  const { userId: _, orderedComponents: __, hasOldEyes, components, ...record } = draft
  const parts = components ? resolveParts(call, components) : startingParts(call, String(draft.groupId))
  return { ...record, components: hasOldEyes && !components ? parts.map(withOldEyes) : parts }
}

type Design = Pick<
  Draft,
  'name' | 'groupId' | 'previewImageUrl' | 'resourceUrl' | 'totalPrice' | 'components'
>

/**
 * Raises the counter first, so the first new id is 7101, and adds at the front to keep the newest
 * first. The id, owner and order state come after the design and win over fields of the same name.
 */
function addDraft(scope: UserScope, design: Design): string {
  const store = draftsOf(scope)
  const now = dateTimeOf(Date.now())
  const id = String(++store.lastId)
  store.drafts.unshift({
    ...design,
    id,
    userId: scope.user.id,
    matchCode: `QV${randomInt(100_000, 1_000_000)}`,
    orderStatus: 'DRAFT',
    isPaid: '0',
    createDate: now,
    updateDate: now,
  })
  return id
}

/**
 * Searches only the caller's own drafts. One that has an order number but is not paid yet still
 * passes, so it can be edited or ordered again.
 */
function unpaidDraft(scope: UserScope, id: string): Draft {
  const draft = byId(ownDrafts(scope), id)
  if (draft.isPaid === '1')
    throw new Refusal(400, { zh: '该搭配已下单', en: 'This outfit is already ordered' })
  return draft
}

/**
 * Without an id this adds a draft. With one, the given fields replace the stored ones and fields
 * missing from the body stay as they were.
 */
export function saveDraft(scope: UserScope, { id, unityPayload: _, ...design }: AvatarDraftBody): string {
  if (!id) return addDraft(scope, design)
  Object.assign(unpaidDraft(scope, id), design, { updateDate: dateTimeOf(Date.now()) })
  return id
}

/**
 * Searches the drafts of all users, but picks the design fields by name, so the copy starts
 * unpaid, with its own match code and no order number.
 */
export function copyDraft(scope: UserScope, matchCode: string): string {
  const source = draftsOf(scope).drafts.find(draft => draft.matchCode === matchCode)
  if (!source) throw new Refusal(404, { zh: '搭配码不存在', en: 'This outfit code does not exist' })
  const { name, groupId, previewImageUrl, resourceUrl, totalPrice, components } = source
  return addDraft(scope, { name, groupId, previewImageUrl, resourceUrl, totalPrice, components })
}

/**
 * Calling this again replaces the order number, and dollGoods no longer finds the old one. The
 * serial counts across all users and does not restart with a new day.
 */
export function generateOrderId(scope: UserScope, id: string): string {
  const draft = unpaidDraft(scope, id)
  const serial = String(++draftsOf(scope).lastOrder).padStart(4, '0')
  draft.orderId = `OC${dateTimeOf(Date.now()).replace(/\D/g, '').slice(0, 8)}${serial}`
  draft.orderStatus = 'PAYING'
  // This shares the array with the draft; it stays a record of the order because saveDraft
  // replaces components and does not change them in place.
  draft.orderedComponents = draft.components
  return draft.orderId
}

/** An order costs what its design was saved with. */
export function dollGoods(scope: UserScope, orderId: string): Goods | undefined {
  const draft = ownDrafts(scope).find(draft => draft.orderId === orderId && draft.isPaid !== '1')
  // The order number is written again because a newer one may have replaced it between finding the
  // goods and granting them.
  const paid = () => ({ orderId, orderStatus: 'SUCCESS', isPaid: '1', updateDate: dateTimeOf(Date.now()) })
  return draft && { cents: draft.totalPrice ?? 0, grant: () => Object.assign(draft, paid()) }
}
