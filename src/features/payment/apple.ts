import { api } from '@/api'
import type { MemberPlanType } from '@/api/modules/member'
import { describeError } from '@/platform/log'
import { randomId } from '@/platform/random'
import { paymentRefusal, wallet, type AppleIapChannel, type AppleTransaction } from '@/platform/wallet'
import { userStore } from '@/store/user'
import { isOn } from '@/utils/format/values'
import { createLedger } from './ledger'

/** A tile pack's own `productId` is also its Apple product. */
export const appleProductIds = {
  memberProductIds: {
    MONTHLY: 'com.qelt.vesmoro.member.monthly',
    QUARTERLY: 'com.qelt.vesmoro.member.quarterly',
    YEARLY: 'com.qelt.vesmoro.member.yearly',
  } as Partial<Record<MemberPlanType, string>>,
  voiceProProductId: 'com.vesmoro.waveyoun',
  voiceStdProductId: 'com.vesmoro.waveyoun1',
}

/** Kept from before Apple's payment sheet opens until the transaction is finished. */
interface ApplePurchase {
  id: string
  buyer: string
  productid: string
  /** Absent until Apple has answered. */
  transactionId?: string
  /** When Apple was asked, and then when its answer was first seen. */
  since: number
}
const purchases = createLedger<ApplePurchase>('applePurchases')

/** Apple gives a parent one day to approve a purchase, and may confirm a paid one to the service hours later. */
const isRecent = ({ since }: ApplePurchase) => Date.now() - since < 24 * 3600 * 1000
const isUnanswered = ({ transactionId }: ApplePurchase) => !transactionId
const isPending = (purchase: ApplePurchase) => isUnanswered(purchase) && isRecent(purchase)

const ownPending = (productid: string) =>
  purchases.own().filter(purchase => purchase.productid === productid && isPending(purchase))

/** Whether the user has an earlier request for this product that Apple may still answer. */
export const hasPendingApplePurchase = (productid: string) => ownPending(productid).length > 0

export async function getAppleIapChannel(): Promise<AppleIapChannel> {
  const channel = (await wallet()?.getChannels())?.find(channel => channel.id === 'appleiap')
  if (!channel) throw new Error('appleiap channel unavailable')
  return channel
}

export const appleTransactionId = (transaction?: AppleTransaction) =>
  String(
    transaction?.transactionIdentifier ||
      transaction?.transactionId ||
      transaction?.payment?.transactionIdentifier ||
      '',
  )

const fetchOpenTransactions = (channel: AppleIapChannel) =>
  channel.restoreCompletedTransactions({ manualFinishTransaction: true })

/**
 * Finds the user's purchase to which an open transaction belongs, and remembers it; undefined if somebody else has paid.
 * A transaction that Apple has not answered at first, such as one that a parent had to approve, belongs to a user whose
 * purchase is still without an answer.
 */
function claimTransaction(transaction: AppleTransaction): ApplePurchase | undefined {
  const transactionId = appleTransactionId(transaction)
  if (!transactionId) return undefined
  const since = Date.now()
  const known = purchases.all().find(purchase => purchase.transactionId === transactionId)
  const purchase = known ??
    purchases.own().find(isPending) ??
    purchases.own().find(isUnanswered) ??
    purchases.all().find(isUnanswered) ?? {
      id: randomId(),
      buyer: userStore.storageId(),
      productid: '',
      since,
    }
  if (!purchases.isOwn(purchase)) return undefined
  if (!known) purchases.put({ ...purchase, transactionId, since })
  return purchase
}

/** Finds a transaction that the user has paid and the service has not granted yet. */
export async function findPaidTransaction(channel: AppleIapChannel, productid: string) {
  if (!purchases.own().some(purchase => purchase.productid === productid)) return undefined
  const open = await fetchOpenTransactions(channel)
  return open.find(transaction => claimTransaction(transaction)?.productid === productid)
}

/** Shows Apple's payment sheet. The transaction stays open until `deliverTransaction` finishes it. */
export async function purchaseAppleProduct(channel: AppleIapChannel, productid: string) {
  for (const earlier of ownPending(productid)) purchases.put({ ...earlier, since: 0 }) // the user waits no longer
  const purchase = { id: randomId(), buyer: userStore.storageId(), productid, since: Date.now() }
  purchases.put(purchase)
  try {
    // The store wants the product to be requested first, but may sell it even if that request fails.
    await channel
      .requestProducts([productid])
      .catch(error => console.warn('[payment] product request', describeError(error)))
    const transaction = await channel.requestPayment({
      productid,
      quantity: 1,
      manualFinishTransaction: true,
    })
    purchases.put({ ...purchase, transactionId: appleTransactionId(transaction), since: Date.now() })
    return transaction
  } catch (error) {
    if (paymentRefusal(error) !== 'deferred') purchases.remove(purchase)
    throw error
  }
}

/**
 * Has the service grant the goods, and returns whether it did. The transaction is finished only when its buyer is owed
 * nothing more: the goods are granted, or still denied after a day. One that cannot be finished is restored again.
 */
export async function deliverTransaction(channel: AppleIapChannel, transaction: AppleTransaction) {
  const transactionId = appleTransactionId(transaction)
  const reply = await api.soundReproduction.appleVerify(transactionId).catch(() => undefined)
  const answer = reply?.code === 0 ? reply.data?.granted : undefined
  const isGranted = isOn(answer)
  const purchase = purchases.all().find(purchase => purchase.transactionId === transactionId)
  if (purchase && (isGranted || (answer != null && !isRecent(purchase)))) {
    purchases.put({ ...purchase, productid: '' }) // it pays nothing more
    await channel.finishTransaction(transaction).then(
      () => purchases.remove(purchase),
      () => {},
    )
  }
  return isGranted
}

/** Has the service grant what the user has paid and not got yet, and returns how much it granted. Never rejects. */
export async function restoreApplePurchases(): Promise<number> {
  let granted = 0
  try {
    const channel = await getAppleIapChannel()
    for (const transaction of await fetchOpenTransactions(channel)) {
      if (!claimTransaction(transaction)) continue
      if (await deliverTransaction(channel, transaction)) granted++
    }
  } catch (error) {
    console.warn('[payment] restore failed', describeError(error))
  }
  return granted
}
