import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import type { PayChannelKey, WalletChannel } from '@/api/modules/soundReproduction'
import { createPrepayOrder } from '@/features/payment/orders'
import { usePayment } from '@/features/payment/payment'
import { replacePage, useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import type { Busy } from '../busy'
import type { Design } from '../design/design'
import type { Draft } from '../design/draft'
import { requireEditorLogin } from '../login'

interface Dependencies {
  design: Design
  draft: Draft
  busy: Busy
  /** The user went back from the order to the editor. */
  onReturn: () => void
}

/** From the cart to the paid order. */
export function createCheckout({ design, draft, busy, onReturn }: Dependencies) {
  const closePage = useClosePage()
  const isCartOpen = ref(false)
  const isPreparing = ref(false)
  const isOrderOpen = ref(false)
  const isPaySheetOpen = ref(false)
  /** What to say if the running step of an order fails without a reason from the service. */
  let failure = ''

  const payment = usePayment({
    texts: {
      confirming: 'avatarBuilder.paymentProcessing',
      cancelled: 'avatarBuilder.paymentCancelled',
      failed: 'avatarBuilder.paymentFailed',
      notCreated: error => failureText(error, failure),
    },
    onPaid: () => closePage({ by: () => replacePage('diyVudPage/avatar/pay-success') }),
  })

  const prepare = exclusive(isPreparing, async () => {
    if (!(await requireEditorLogin())) return
    if (design.totalPrice <= 0) return showToast(t('avatarBuilder.selectCheckoutItems'))
    if (!(await busy.during(t('avatarBuilder.loading'), draft.store))) return
    isCartOpen.value = false
    isOrderOpen.value = true
  })

  async function createOrder(channel: WalletChannel, amount: number) {
    const subject = `${draft.fields.name} ${t('avatarBuilder.orderPayment')}`
    failure = t('avatarBuilder.generateOrderIdFailed')
    const { data: orderId } = await api.createVud.generateOrderId(draft.fields.id)
    if (!orderId) throw new Error('no order number')
    failure = t('avatarBuilder.createPayOrderFailed')
    return createPrepayOrder(channel, { bizType: 'OC', orderId, amount, subject, desc: subject })
  }

  return proxyRefs({
    isCartOpen,
    isPreparing,
    isOrderOpen,
    isPaySheetOpen,
    payment,
    prepare,
    openCart: () => (isCartOpen.value = true),
    closeCart: () => (isCartOpen.value = false),
    closePaySheet: () => (isPaySheetOpen.value = false),
    closeOrder() {
      isOrderOpen.value = false
      onReturn()
    },
    async openPaySheet() {
      if ((await requireEditorLogin()) && !payment.isPaying) isPaySheetOpen.value = true
    },
    pay(channel: PayChannelKey) {
      isPaySheetOpen.value = false
      if (!draft.fields.id) return showToast(t('avatarBuilder.paymentFailed'))
      const cents = design.totalPrice
      payment.pay(channel, { cents, createOrder: wallet => createOrder(wallet, cents) })
    },
  })
}

export type Checkout = ReturnType<typeof createCheckout>
