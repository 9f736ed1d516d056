import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { failureCode } from '@/api/errors'
import { requireLogin } from '@/api/login'
import type { PaymentBlockReason } from '@/api/modules/identity'
import type { PayChannelKey, WalletChannel } from '@/api/modules/payment'
import { openPayGate } from '@/features/identity/pay-gate'
import { isIosPlatform } from '@/platform/host'
import { describeError } from '@/platform/log'
import { paymentRefusal, wallet } from '@/platform/wallet'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { onPageShow, topPage, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useTimer } from '@/utils/async/timer'
import {
  appleTransactionId,
  deliverTransaction,
  findPaidTransaction,
  getAppleIapChannel,
  hasPendingApplePurchase,
  purchaseAppleProduct,
  restoreApplePurchases,
} from './apple'
import {
  announcePaid,
  checkEarlierOrders,
  checkOpenOrders,
  checkOrdersOnReturn,
  giveUpOrder,
  isOpen,
  keepOrder,
  useSeller,
  type Goods,
  type Sale,
} from './open-orders'
import type { PayOrder } from './orders'

/** Keys of a buyer's texts. */
export interface PayTexts {
  confirming: string
  cancelled: string
  failed: string
  /** Returns the sentence for an order that could not be created, if the service gives no reason. */
  notCreated: (channel: WalletChannel) => string
}

export const purchaseTexts: PayTexts = {
  confirming: 'purchase.paying',
  cancelled: 'purchase.payCancelled',
  failed: 'purchase.payFailed',
  notCreated: channel => t(channel === 'ALI' ? 'purchase.createOrderFailed' : 'purchase.wechatCreateFailed'),
}

export interface Buyer {
  goods: Goods
  texts: PayTexts
  /** Some of these goods were paid, perhaps by an earlier order. Returns true if the page itself tells the user. */
  onPaid: (item?: string) => unknown
  /** The order that was made here is paid, cancelled or refused. */
  onSettled?: () => void
}

export interface Purchase extends Omit<Sale, 'goods'> {
  appleProductId?: string
  createOrder: (channel: WalletChannel) => Promise<PayOrder>
}

interface Attempt {
  item: string
  /**
   * "ordering": nothing can have been paid yet; "returned": the user is back from the payment app, which has not reported
   * a result.
   */
  stage: 'apple' | 'ordering' | 'inPaymentApp' | 'returned' | 'confirming'
  orderId?: string
}

/** The refusals of an order to a buyer who must be verified first. */
const blockReasons: Record<number, PaymentBlockReason> = { 50053: 'REAL_NAME', 55003: 'GUARDIAN_CONSENT' }

/** Their pages restore Apple's open transactions. That of a voice slot is only found before it would be paid again. */
const restoringGoods: Goods[] = ['member', 'wa_recharge']

/** How long Apple may leave a purchase without an answer before the page is free again: a parent may have to approve. */
const approvalDelay = 30_000

function showOrderFailure(error: unknown, fallback: string) {
  const reason = blockReasons[failureCode(error)]
  if (reason) return void openPayGate(reason)
  showFailure(error, fallback)
}

/** The purchases of one page, one at a time. Only the service's answer makes a purchase paid. */
export function usePayment({ goods, texts, onPaid, onSettled }: Buyer) {
  const page = usePage()
  const current = shallowRef<Attempt>()
  /** Key of the text on the overlay that blocks the page. */
  const overlay = ref('')

  watch([overlay, () => topPage() === page], ([key, isOnTop], _, onCleanup) => {
    if (key && isOnTop) void withLoading(t(key), new Promise<void>(resolve => onCleanup(resolve)))
  })

  function reset() {
    current.value = undefined
    overlay.value = ''
  }

  function settle(failure?: string) {
    reset()
    if (failure) showToast(t(failure))
    onSettled?.()
  }

  onPageShow(() => {
    if (current.value?.stage !== 'inPaymentApp') return
    current.value.stage = 'returned'
    checkOrdersOnReturn()
  })
  onScopeDispose(reset)

  useSeller({
    goods,
    onPaid(item) {
      if (current.value?.stage === 'ordering' && current.value.item === item) settle()
      return onPaid(item)
    },
    onChecked(orderId, outcome) {
      const attempt = current.value
      if (attempt?.orderId !== orderId) return
      if (outcome === 'paid') settle()
      else if (outcome === 'failed') settle(texts.failed)
      else if (attempt.stage === 'returned') reset()
      // After a failed check paying stays locked, because the order may well be paid; the user may leave the page, though.
      else if (attempt.stage === 'confirming') overlay.value = outcome === 'open' ? texts.confirming : ''
    },
  })

  if (isIosPlatform() && restoringGoods.includes(goods) && userStore.isLoggedIn())
    void restoreApplePurchases().then(granted => granted && onPaid())

  /** Gives up when the user has gone on to another page, over which neither a question nor a payment app may open. */
  function isAwaited(attempt: Attempt) {
    if (current.value === attempt && topPage() !== page) reset()
    return current.value === attempt
  }

  const approvalTimer = useTimer()

  /** Whether a payment may open now. While an earlier one may still succeed, the user is asked. */
  async function mayPay(attempt: Attempt, isEarlierOpen: boolean) {
    if (!isAwaited(attempt)) return false
    if (!isEarlierOpen) return true
    approvalTimer.cancel()
    const ended = new Promise<void>(resolve => watch(current, () => resolve(), { once: true }))
    const agreed = await askConfirm({ tone: 'warning', title: t('purchase.payAgain') }, ended)
    if (!agreed && current.value === attempt) reset()
    return agreed
  }

  /** The user has paid, as far as the phone knows. */
  function showConfirming(attempt: Attempt) {
    // A late success replaces a second attempt for which nothing can have been paid yet.
    if (!current.value || current.value.stage === 'ordering') current.value = attempt
    if (current.value !== attempt) return
    approvalTimer.cancel()
    overlay.value = texts.confirming
  }

  function waitForApple() {
    overlay.value = 'purchase.payLoading'
    approvalTimer.start(approvalDelay, reset)
  }

  /** Once Apple's sheet is open, it runs to its end even if the page closes: what was paid must be verified. */
  async function payWithApple(attempt: Attempt, { item, cents, appleProductId }: Purchase) {
    const productId = appleProductId!
    const user = userStore.loginNumber()
    /** Also after the page was freed, unless the user buys something else by then. */
    const isLatest = () => (current.value ?? attempt) === attempt && user === userStore.loginNumber()
    waitForApple()
    try {
      const channel = await getAppleIapChannel()
      const paid = await findPaidTransaction(channel, productId)
      if (!(await mayPay(attempt, !paid && hasPendingApplePurchase(productId)))) return
      attempt.stage = 'apple'
      waitForApple()
      const transaction = paid ?? (await purchaseAppleProduct(channel, productId))
      if (user !== userStore.loginNumber()) return // the transaction waits for its buyer
      const transactionId = appleTransactionId(transaction)
      if (!transactionId) throw new Error('missing transactionId')
      showConfirming(attempt)
      if (!(await deliverTransaction(channel, transaction))) throw new Error('not granted')
      if (user !== userStore.loginNumber()) return
      if (isLatest()) settle()
      announcePaid({ goods, item, cents }, transactionId, 'applepay')
    } catch (error) {
      console.warn('[payment] Apple purchase ended', productId, describeError(error))
      if (!isLatest()) return
      const refusal = paymentRefusal(error)
      reset()
      if (refusal === 'deferred') showToast(t('purchase.waitingForParent'))
      else showToast(t(refusal === 'cancelled' ? texts.cancelled : texts.failed))
    }
  }

  async function payWithWallet(attempt: Attempt, channel: WalletChannel, purchase: Purchase) {
    const { item, cents, createOrder } = purchase
    const sale = { goods, item, cents }
    let order: PayOrder
    try {
      if (!(await mayPay(attempt, await checkEarlierOrders(sale)))) return
      order = await createOrder(channel)
    } catch (error) {
      if (!isAwaited(attempt)) return
      reset()
      return showOrderFailure(error, texts.notCreated(channel))
    }
    if (!isAwaited(attempt)) return
    const openOrder = keepOrder(sale, order)
    attempt.orderId = order.orderId
    attempt.stage = 'inPaymentApp'
    try {
      await wallet()!.requestPayment(order.request)
    } catch (error) {
      const refusal = paymentRefusal(error)
      if (refusal) giveUpOrder(openOrder)
      else checkOpenOrders()
      if (current.value === attempt)
        settle(refusal === 'cancelled' ? texts.cancelled : refusal ? texts.failed : texts.confirming)
      return
    }
    if (!isOpen(openOrder)) return
    showConfirming(attempt)
    attempt.stage = 'confirming'
    checkOpenOrders()
  }

  return proxyRefs({
    isPaying: computed(() => !!current.value),
    /** Frees the page. An order that may be paid is still asked for, and an Apple purchase goes on. */
    abandon() {
      if (current.value?.stage !== 'apple') reset()
    },
    /** Ignored while a payment runs. */
    pay(channel: PayChannelKey, purchase: Purchase) {
      if (current.value) return
      if (!wallet()) return showToast(t('pay.unavailable'))
      if (channel === 'APPLE' && !purchase.appleProductId) return showToast(t('member.payTypeUnsupported'))
      // Apple would charge a visitor, too, and nobody would get the goods. After the login, the page first has to find out
      // whether this user may pay.
      if (!userStore.isLoggedIn()) return void requireLogin({ content: t('auth.loginToContinue') })
      const attempt: Attempt = { item: purchase.item, stage: 'ordering' }
      current.value = attempt
      void (channel === 'APPLE' ? payWithApple(attempt, purchase) : payWithWallet(attempt, channel, purchase))
    },
  })
}
