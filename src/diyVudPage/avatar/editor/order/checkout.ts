import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { PayChannelKey, WalletChannel } from '@/api/modules/payment'
import { createPrepayOrder } from '@/features/payment/orders'
import { usePayment } from '@/features/payment/payment'
import { replacePage, useClosePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { useUnsavedWork } from '@/utils/app/unsaved-work'
import { exclusive } from '@/utils/async/exclusive'
import { repeatIfLost } from '@/utils/async/write'
import type { Busy } from '../busy'
import type { Design } from '../design/design'
import type { Draft } from '../design/draft'
import { requireEditorLogin } from '../login'

interface Dependencies {
  design: Design
  draft: Draft
  work: Pick<ReturnType<typeof useUnsavedWork>, 'isDirty'>
  busy: Busy
  /** The user went back from the order to the editor. */
  onReturn: () => void
}

/** From the cart to the paid order. */
export function createCheckout({ design, draft, work, busy, onReturn }: Dependencies) {
  const closePage = useClosePage()
  const isCartOpen = ref(false)
  const isPreparing = ref(false)
  const isOrderOpen = ref(false)
  const isPaySheetOpen = ref(false)
  let hasOrderId = false

  const payment = usePayment({
    goods: 'doll',
    texts: {
      confirming: 'avatarBuilder.paymentProcessing',
      cancelled: 'avatarBuilder.paymentCancelled',
      failed: 'avatarBuilder.paymentFailed',
      notCreated: () =>
        t(hasOrderId ? 'avatarBuilder.createPayOrderFailed' : 'avatarBuilder.generateOrderIdFailed'),
    },
    onPaid(draftId) {
      if (draftId !== draft.fields.id) return false
      if (work.isDirty()) {
        draft.fields.id = '' // an ordered design cannot change any more, so what is unsaved becomes a new one
        return false
      }
      closePage({ by: () => replacePage('diyVudPage/avatar/pay-success') })
      return true
    },
  })

  const prepare = exclusive(isPreparing, async () => {
    if (!(await requireEditorLogin())) return
    if (design.totalPrice <= 0) return showToast(t('avatarBuilder.selectCheckoutItems'))
    const { id } = draft.fields
    if (!(await busy.during(t('avatarBuilder.loading'), draft.store))) return
    isCartOpen.value = false
    // It was paid on another device. A second doll is only ordered by a tap of its own.
    if (id && id !== draft.fields.id)
      return showToast(t('avatarOrderDetail.paid'), { subtitle: t('vault.item.copied') })
    isOrderOpen.value = true
  })

  async function createOrder(channel: WalletChannel, amount: number) {
    const subject = `${draft.fields.name} ${t('avatarBuilder.orderPayment')}`
    hasOrderId = false
    await repeatIfLost(draft.send) // an order costs what is stored, which another device may have changed meanwhile
    const { data: orderId } = await api.createVud.generateOrderId(draft.fields.id)
    if (!orderId) throw new Error('no order number')
    hasOrderId = true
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
      payment.abandon() // it must not go on with the old amount when the design changes
      onReturn()
    },
    async openPaySheet() {
      if ((await requireEditorLogin()) && !payment.isPaying) isPaySheetOpen.value = true
    },
    pay(channel: PayChannelKey) {
      isPaySheetOpen.value = false
      if (!draft.fields.id) return showToast(t('avatarBuilder.paymentFailed'), { icon: 'error' })
      const cents = design.totalPrice
      payment.pay(channel, {
        item: draft.fields.id,
        cents,
        createOrder: wallet => createOrder(wallet, cents),
      })
    },
  })
}

export type Checkout = ReturnType<typeof createCheckout>
