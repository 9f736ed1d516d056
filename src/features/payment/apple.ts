import { api } from '@/api'
import { inBackground } from '@/api/login'
import type { MemberPlanType } from '@/api/modules/member'
import { describeError } from '@/platform/log'
import { randomId } from '@/platform/random'
import { paymentRefusal, wallet, type AppleIapChannel, type AppleTransaction } from '@/platform/wallet'
import { userStore } from '@/store/user'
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
}
const purchases = createLedger<ApplePurchase>('applePurchases')

async function getAppleIapChannel(): Promise<AppleIapChannel> {
  const channel = (await wallet()?.getChannels())?.find(channel => channel.id === 'appleiap')
  if (!channel) throw new Error('appleiap channel unavailable')
  return channel
}

const appleTransactionId = (transaction?: AppleTransaction) =>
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
  const unanswered = ({ transactionId }: ApplePurchase) => !transactionId
  const purchase = purchases.all().find(purchase => purchase.transactionId === transactionId) ??
    purchases.own().find(unanswered) ??
    purchases.all().find(unanswered) ?? { id: randomId(), buyer: userStore.storageId(), productid: '' }
  if (!purchases.isOwn(purchase)) return undefined
  purchases.put({ ...purchase, transactionId })
  return purchase
}

/** A transaction of the user that the service has not granted yet. */
async function findPaidTransaction(channel: AppleIapChannel, productid: string) {
  if (!purchases.own().some(purchase => purchase.productid === productid)) return undefined
  const open = await fetchOpenTransactions(channel)
  return open.find(transaction => claimTransaction(transaction)?.productid === productid)
}

/** Shows Apple's payment sheet. The transaction stays open until `finishAppleTransaction`. */
async function requestApplePayment(channel: AppleIapChannel, productid: string) {
  // The store wants the product to be requested first, but may sell it even if that request fails.
  await channel
    .requestProducts([productid])
    .catch(error => console.warn('[payment] product request', describeError(error)))
  const purchase = { id: randomId(), buyer: userStore.storageId(), productid }
  purchases.put(purchase)
  try {
    const transaction = await channel.requestPayment({
      productid,
      quantity: 1,
      manualFinishTransaction: true,
    })
    purchases.put({ ...purchase, transactionId: appleTransactionId(transaction) })
    return transaction
  } catch (error) {
    if (paymentRefusal(error) !== 'deferred') purchases.remove(purchase)
    throw error
  }
}

/** Has the user pay a product, unless they have already paid it and only the service has not granted it yet. */
export async function purchaseAppleProduct(productid: string) {
  const channel = await getAppleIapChannel()
  const transaction =
    (await findPaidTransaction(channel, productid)) ?? (await requestApplePayment(channel, productid))
  const transactionId = appleTransactionId(transaction)
  if (!transactionId) throw new Error('missing transactionId')
  return { channel, transaction, transactionId }
}

/** Has the service grant a purchase. "unanswered" covers every failure, after which it may still be granted. */
export async function verifyApplePurchase(transactionId: string) {
  const reply = await api.soundReproduction.appleVerify(transactionId).catch(() => undefined)
  if (reply?.code !== 0) return 'unanswered'
  return reply.data?.granted === true ? 'granted' : 'denied'
}

/** A transaction that cannot be finished comes back with the next restore. */
export async function finishAppleTransaction(channel: AppleIapChannel, transaction: AppleTransaction) {
  const transactionId = appleTransactionId(transaction)
  const purchase = purchases.all().find(purchase => purchase.transactionId === transactionId)
  if (purchase) purchases.put({ ...purchase, productid: '' }) // it pays nothing more
  await channel.finishTransaction(transaction).then(
    () => purchase && purchases.remove(purchase),
    () => {},
  )
}

/**
 * Sends the user's transactions that were paid but never finished to the service, and returns how many it granted. One
 * that the service has not answered stays open, so a paid purchase is never lost. Never rejects.
 */
export async function restoreApplePurchases(): Promise<number> {
  let granted = 0
  try {
    const channel = await getAppleIapChannel()
    for (const transaction of await fetchOpenTransactions(channel)) {
      if (!claimTransaction(transaction)) continue
      const verdict = await inBackground(() => verifyApplePurchase(appleTransactionId(transaction)))
      if (verdict !== 'unanswered') await finishAppleTransaction(channel, transaction)
      if (verdict === 'granted') granted++
    }
  } catch (error) {
    console.warn('[payment] restore failed', describeError(error))
  }
  return granted
}
