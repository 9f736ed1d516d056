import { nativePlugin, refusalOf } from './host'

export type WechatPayOrderInfo = Record<
  'appid' | 'noncestr' | 'package' | 'partnerid' | 'prepayid' | 'timestamp' | 'sign',
  string
>

/** Alipay takes the signed order string as the service sent it. */
export type WalletRequest =
  { provider: 'wxpay'; orderInfo: WechatPayOrderInfo } | { provider: 'alipay'; orderInfo: string }

export interface AppleTransaction {
  transactionIdentifier?: string | number
  transactionId?: string | number
  payment?: { transactionIdentifier?: string | number }
}

/** With `manualFinishTransaction` a transaction stays open, and is restored, until the app finishes it. */
export interface AppleIapChannel {
  id: 'appleiap'
  requestProducts(productIds: string[]): Promise<unknown>
  /**
   * Rejects with the code "deferred" when the purchase waits for a parent's approval. Its transaction is restored once it
   * is approved.
   */
  requestPayment(order: {
    productid: string
    quantity: 1
    manualFinishTransaction: true
  }): Promise<AppleTransaction>
  restoreCompletedTransactions(options: { manualFinishTransaction: true }): Promise<AppleTransaction[]>
  finishTransaction(transaction: AppleTransaction): Promise<void>
}

/** The phone's payment facility, provided by the host. */
export interface WalletPlugin {
  getChannels(): Promise<(AppleIapChannel | { id: WalletRequest['provider'] })[]>
  /**
   * Opens the payment app; may never settle if the user just returns. Rejects with a code of `refusalOf` only if nothing
   * was paid.
   */
  requestPayment(request: WalletRequest): Promise<void>
}

/** Why nothing was paid; undefined when that is not certain. */
export function paymentRefusal(error: unknown) {
  const { code, message } = Object(error)
  return code === 2 || /cancel/i.test(message) ? 'cancelled' : refusalOf(error)
}

/** Undefined in a plain browser. */
export const wallet = () => nativePlugin<WalletPlugin>('wallet')
