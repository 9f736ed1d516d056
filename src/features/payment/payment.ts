import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import type { PayChannelKey, WalletChannel } from '@/api/modules/soundReproduction'
import { attribution } from '@/features/attribution'
import type { PurchaseDetails } from '@/features/attribution/juliang-convert'
import { describeError } from '@/platform/log'
import { wallet } from '@/platform/wallet'
import { withLoading } from '@/shell/loading'
import { onPageHide, onPageShow, topPage, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { usePolling } from '@/utils/async/polling'
import { useTimer } from '@/utils/async/timer'
import {
  finishAppleTransaction,
  isAppleCancellation,
  purchaseAppleProduct,
  verifyApplePurchase,
} from './apple'
import { fetchOrderOutcome, type PayOrder } from './orders'

/** Keys of a buyer's texts. Without `success` there is no toast. */
export interface PayTexts {
  confirming: string
  cancelled: string
  failed: string
  success?: string
  /** Returns the sentence for an order that could not be created. */
  notCreated: (error: unknown, channel: WalletChannel) => string
}

export const purchaseTexts: PayTexts = {
  confirming: 'purchase.paying',
  cancelled: 'purchase.payCancelled',
  failed: 'purchase.payFailed',
  success: 'purchase.paySuccess',
  notCreated: (_, channel) =>
    t(channel === 'ALI' ? 'purchase.createOrderFailed' : 'purchase.wechatCreateFailed'),
}

export interface Buyer {
  texts: PayTexts
  /** Names the purchase to the attribution services. Without it nothing is reported. */
  contentType?: PurchaseDetails['contentType']
  /** The service has confirmed the payment. */
  onPaid: () => unknown
  /** The payment app was cancelled, or the order failed. */
  onUnpaid?: () => void
}

export interface Purchase {
  cents: number
  appleProductId?: string
  createOrder: (channel: WalletChannel) => Promise<PayOrder>
}

interface Attempt extends Purchase {
  stage: 'apple' | 'ordering' | 'inPaymentApp' | 'polling' | 'paid'
  order?: PayOrder
}

const pollInterval = 3000
/** How long a payment app's result may lag behind the return to this app. */
const resultDelay = 600

/** The purchases of one page, one at a time. Only the service's answer makes a purchase paid. */
export function usePayment({ texts, contentType, onPaid, onUnpaid }: Buyer) {
  const page = usePage()
  /** Whatever arrives for another attempt than this one is late. */
  const current = shallowRef<Attempt>()
  /** Key of the text on the overlay that blocks the page. */
  const overlay = ref('')
  let isUnloaded = false

  watch([overlay, () => topPage() === page], ([key, isOnTop], _, onCleanup) => {
    if (key && isOnTop) void withLoading(t(key), new Promise<void>(onCleanup))
  })

  const poll = usePolling(() => fetchOrderOutcome(current.value!.order!), {
    interval: pollInterval,
    pauseWhenHidden: true,
    onData(outcome) {
      if (outcome === 'open') overlay.value = texts.confirming
      else if (outcome === 'paid') succeedOrder(current.value!)
      else endUnpaid(texts.failed)
    },
    // The order may well be paid, so paying stays locked; the user may leave the page, though.
    onError: () => (overlay.value = ''),
  })

  const resultTimer = useTimer()
  onPageShow(() => {
    const attempt = current.value
    if (attempt?.stage === 'inPaymentApp')
      resultTimer.start(resultDelay, () => void endWithoutResult(attempt))
  })
  onPageHide(resultTimer.cancel)
  onScopeDispose(() => {
    isUnloaded = true
    reset()
  })

  function reset() {
    poll.stop()
    resultTimer.cancel()
    current.value = undefined
    overlay.value = ''
  }

  function end(message: string) {
    reset()
    showToast(message)
  }

  function endUnpaid(key: string) {
    end(t(key))
    onUnpaid?.()
  }

  function succeed({ cents }: Attempt, id: string, paymentChannel: PurchaseDetails['paymentChannel']) {
    reset()
    if (contentType) attribution(report => report.purchased(cents, id, { contentType, paymentChannel }))
    if (texts.success) showToast(t(texts.success), { icon: 'success' })
    if (!isUnloaded) onPaid()
  }

  function succeedOrder(attempt: Attempt) {
    attempt.stage = 'paid'
    succeed(attempt, attempt.order!.orderId, 'wechat') // also for Alipay
  }

  /** A user who pays and then switches back by hand brings no result, so the service is asked once. */
  async function endWithoutResult(attempt: Attempt) {
    const outcome = await fetchOrderOutcome(attempt.order!).catch(() => 'open')
    if (current.value !== attempt || attempt.stage !== 'inPaymentApp') return
    if (outcome === 'paid') succeedOrder(attempt)
    else reset()
  }

  function startPolling(attempt: Attempt) {
    if (isUnloaded || attempt.stage === 'paid') return
    // A late success still counts, and replaces a second attempt for which nothing can have been paid yet.
    if (!current.value || current.value.stage === 'ordering') current.value = attempt
    if (current.value !== attempt) return
    resultTimer.cancel()
    attempt.stage = 'polling'
    overlay.value = texts.confirming
    poll.start()
  }

  /** Runs to its end even if the page closes: Apple's sheet is the system's, and what was paid must be verified. */
  async function payWithApple(attempt: Attempt, productId: string) {
    overlay.value = 'purchase.payLoading'
    try {
      const { channel, transaction, transactionId } = await purchaseAppleProduct(productId)
      overlay.value = texts.confirming
      if ((await verifyApplePurchase(transactionId)) !== 'granted') return end(t(texts.failed))
      await finishAppleTransaction(channel, transaction)
      succeed(attempt, transactionId, 'applepay')
    } catch (error) {
      console.warn('[payment] Apple purchase ended', productId, describeError(error))
      end(t(isAppleCancellation(error) ? texts.cancelled : texts.failed))
    }
  }

  async function payWithWallet(attempt: Attempt, channel: WalletChannel) {
    const isCurrent = () => current.value === attempt
    try {
      attempt.order = await attempt.createOrder(channel)
    } catch (error) {
      if (isCurrent()) end(texts.notCreated(error, channel))
      return
    }
    if (!isCurrent()) return
    attempt.stage = 'inPaymentApp'
    try {
      await wallet()!.requestPayment(attempt.order.request)
    } catch {
      if (isCurrent()) endUnpaid(texts.cancelled)
      return
    }
    startPolling(attempt)
  }

  return proxyRefs({
    isPaying: computed(() => !!current.value),
    /** Stops waiting for the running order. An Apple purchase goes on. */
    abandon() {
      if (current.value?.stage !== 'apple') reset()
    },
    /** Ignored while a payment runs. */
    pay(channel: PayChannelKey, purchase: Purchase) {
      if (current.value) return
      if (!wallet()) return showToast(t('pay.unavailable'))
      if (channel === 'APPLE' && !purchase.appleProductId) return showToast(t('member.payTypeUnsupported'))
      const attempt: Attempt = { ...purchase, stage: channel === 'APPLE' ? 'apple' : 'ordering' }
      current.value = attempt
      void (channel === 'APPLE'
        ? payWithApple(attempt, purchase.appleProductId!)
        : payWithWallet(attempt, channel))
    },
  })
}
