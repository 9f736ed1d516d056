/*
 * Builds the sample designs from a short table, deriving ids, codes, prices and dates from each
 * row's position and handing out the base models in rotation. Both dates go further back with each
 * row, so the list starts with the newest, as the draft store expects.
 */
import { dateTimeAgo } from '../dates'
import { sampleFriendId, sampleUserId } from '../state'
import { modelPreviewPath } from '../studio/catalogue'
import { baseModels, findEntry, type Worn } from '../studio/parts'
import type { Draft } from './drafts'

/**
 * The order matters: isShipped takes everything from the fourth status on.
 */
const paidStatuses = ['SUCCESS', 'ACCEPTED', 'PRODUCING', 'SHIPPED', 'RECEIVED']

const samples = [
  { name: '小栗', status: 'DRAFT' },
  { name: '旧时的阿棠', status: 'DRAFT', hasOldEyes: true },
  { name: '晚樱', status: 'PAYING' },
  { name: '青禾', status: 'FAILED' },
  { name: '眠眠', status: 'CLOSED' },
  { name: '白露', status: 'SUCCESS' },
  { name: '阿梨', status: 'ACCEPTED' },
  { name: '霜降', status: 'PRODUCING' },
  { name: '星野', status: 'SHIPPED' },
  { name: '初雪', status: 'RECEIVED' },
  { name: '阿迟的月白', status: 'DRAFT', userId: sampleFriendId },
]

/**
 * A whole price is taken as cents already, a fractional one is multiplied: 1999 and 19.99 both add
 * 1999. Rounding removes the floating-point error of the product.
 */
const totalOf = (wears: Worn[]) =>
  wears
    .map(([id]) => findEntry(id)!.part.price)
    .reduce((sum, price) => sum + (Number.isInteger(price) ? price : Math.round(price * 100)), 0)

/** The ids count from 7001, the match codes from QV7001. */
export const sampleDrafts = (): Draft[] =>
  samples.map(({ name, status, userId = sampleUserId, hasOldEyes }, index) => {
    const id = String(7001 + index)
    const model = baseModels[index % baseModels.length]
    const isPaid = paidStatuses.includes(status)
    const isShipped = paidStatuses.indexOf(status) >= 3
    // A paid sample has the order status SUCCESS, and its table status becomes the production
    // status: row 7, PRODUCING, gets id 7008 and no shipping details.
    return {
      id,
      userId,
      name,
      hasOldEyes,
      groupId: model.id,
      previewImageUrl: modelPreviewPath(model.id),
      totalPrice: totalOf(model.wears),
      matchCode: `QV${id}`,
      isPaid: isPaid ? '1' : '0',
      orderStatus: isPaid ? 'SUCCESS' : status,
      ...(isPaid && { productionStatus: status }),
      ...(status !== 'DRAFT' && { orderId: `OC20251101${id}` }),
      ...(isShipped && { shippingCompany: '青鸟速运', shippingNo: `QN50218836${id}` }),
      createDate: dateTimeAgo(30 + index ** 2 * 20),
      updateDate: dateTimeAgo(2 + index ** 2 * 6),
    }
  })
