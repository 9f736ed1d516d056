import { api } from '@/api'
import type { MemberPlanType } from '@/api/modules/member'
import { describeError } from '@/platform/log'
import { wallet, type AppleIapChannel, type AppleTransaction } from '@/platform/wallet'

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

export function isAppleCancellation(error: unknown): boolean {
  const { code, message } = Object(error) as { code?: unknown; message?: unknown }
  return code === 2 || /cancel/i.test(String(message))
}

interface ApplePurchase {
  channel: AppleIapChannel
  transaction: AppleTransaction
  transactionId: string
}

/** What was paid but has had no answer from the service, by product. */
const unanswered = new Map<string, ApplePurchase>()

/**
 * Shows Apple's payment sheet, unless the product is already paid and waits for the service's answer. The transaction
 * stays open until `finishAppleTransaction`.
 */
export async function purchaseAppleProduct(productid: string): Promise<ApplePurchase> {
  const paid = unanswered.get(productid)
  if (paid) return paid
  const channel = await getAppleIapChannel()
  // The store wants the product to be requested first, but may sell it even if that request fails.
  await channel
    .requestProducts([productid])
    .catch(error => console.warn('[payment] product request', describeError(error)))
  const transaction = await channel.requestPayment({ productid, quantity: 1, manualFinishTransaction: true })
  const transactionId = appleTransactionId(transaction)
  if (!transactionId) throw new Error('missing transactionId')
  const purchase = { channel, transaction, transactionId }
  unanswered.set(productid, purchase)
  return purchase
}

/** Has the service grant a purchase. "unanswered" covers every failure, after which it may still be granted. */
export async function verifyApplePurchase(transactionId: string) {
  const reply = await api.soundReproduction.appleVerify(transactionId).catch(() => undefined)
  if (reply?.code !== 0) return 'unanswered'
  for (const [productid, purchase] of unanswered)
    if (purchase.transactionId === transactionId) unanswered.delete(productid)
  return reply.data?.granted === true ? 'granted' : 'denied'
}

/** A transaction that cannot be finished comes back with the next restore. */
export const finishAppleTransaction = (channel: AppleIapChannel, transaction: AppleTransaction) =>
  channel.finishTransaction(transaction).catch(() => {})

/**
 * Sends the transactions that were paid but never finished to the service, and returns how many it granted. One that
 * the service has not answered stays open, so a paid purchase is never lost. Never rejects.
 */
export async function restoreApplePurchases(): Promise<number> {
  let granted = 0
  try {
    const channel = await getAppleIapChannel()
    for (const transaction of await channel.restoreCompletedTransactions({ manualFinishTransaction: true })) {
      const transactionId = appleTransactionId(transaction)
      const verdict = transactionId ? await verifyApplePurchase(transactionId) : 'unanswered'
      if (verdict !== 'unanswered') await finishAppleTransaction(channel, transaction)
      if (verdict === 'granted') granted++
    }
  } catch (error) {
    console.warn('[payment] restore failed', describeError(error))
  }
  return granted
}
