/*
 * Sells one voice tier, step by step, with state that the view reads and sets. `start` asks for a
 * login and loads the identity status, whose result either opens the offer or leads to the check
 * that is still missing. `confirmPay` and `pay` then hand the selected tier to `usePayment`, whose
 * callbacks close the offer again. The flags, the tier key and the payment share one closure, so
 * `close` can reset them together.
 */
import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText, isSettled } from '@/api/errors'
import type { IdentityAuthStatus } from '@/api/modules/identity'
import type { PayChannelKey } from '@/api/modules/payment'
import { openPayGate } from '@/features/identity/pay-gate'
import { fetchIdentityStatus } from '@/features/identity/status'
import { createPrepayOrder } from '@/features/payment/orders'
import { purchaseTexts, usePayment } from '@/features/payment/payment'
import { isIosPlatform } from '@/platform/host'
import { withLoading } from '@/shell/loading'
import { onPageShow, openPage, topPage, usePage } from '@/shell/pages'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { requireLogin } from '@/api/login'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { usePositiveNumber } from '../shared/loaders'
import { tierConfig, type TierKey } from './tiers'

/** Falls back on the plain "verified" flag. If that fails too, the failure that has a message is thrown. */
async function fetchIdentity(): Promise<IdentityAuthStatus> {
  try {
    return await fetchIdentityStatus()
  } catch (first) {
    if (isSettled(first)) throw first // a declined login would be offered again
    const { data: verified } = await api.soundReproduction.getVerified().catch((second: unknown) => {
      throw failureText(second, '') ? second : first
    })
    return { verified }
  }
}

export type Purchase = ReturnType<typeof createPurchase>

/** Buying a voice slot: the identity check, the offer, its confirmation and the payment. */
export function createPurchase(onPaid: () => unknown) {
  const page = usePage()
  const isOpen = ref(false)
  const isConfirming = ref(false)
  const isChoosingMethod = ref(false)
  const tierKey = ref<TierKey>('pro')

  const proCents = usePositiveNumber(api.soundReproduction.getVoicePrice)
  onPageShow(proCents.load)
  // Recomputed when the tier changes or a price arrives. As long as the price is undefined, the
  // default in `tierConfig` applies.
  const tier = computed(() => tierConfig(tierKey.value, proCents.data))

  const payment = usePayment({
    texts: purchaseTexts,
    goods: 'voice_clone',
    onPaid(item) {
      // Compared with the tier selected now: payment for another item leaves the offer open, while
      // the caller's `onPaid` runs in both cases.
      if (item === tier.value.bizType) close() // the offer would sell it again
      return onPaid()
    },
    onSettled: close,
  })

  function close() {
    isOpen.value = isConfirming.value = isChoosingMethod.value = false
    payment.abandon()
  }

  const identity = useLoader(fetchIdentity, {
    onData({ verified, paymentBlockReason }) {
      if (page !== topPage()) return // the user has gone on
      // A missing verification is dealt with before a missing consent, and the offer opens only
      // when neither stands in the way.
      if (!verified) return void openPage('pages/world/user/index', { identityAuth: 1 })
      if (paymentBlockReason === 'GUARDIAN_CONSENT') return void openPayGate(paymentBlockReason)
      // Each opening starts on this tier, whichever was selected last time.
      tierKey.value = 'pro'
      isOpen.value = true
    },
    onError: error => showFailure(error, t('common.fail')),
  })

  function pay(channel: PayChannelKey) {
    isChoosingMethod.value = false
    // Read once, so that the amount, the product and the order belong to the same tier even if the
    // selection or the price changes while the payment runs.
    const { cents, productId, bizType } = tier.value
    payment.pay(channel, {
      item: bizType,
      cents,
      appleProductId: productId,
      createOrder: channel =>
        createPrepayOrder(channel, { bizType, amount: cents, subject: t('purchase.voicePaymentDesc') }),
    })
  }

  return proxyRefs({
    isOpen,
    isConfirming,
    isChoosingMethod,
    tierKey,
    tier,
    close,
    pay,
    isPaying: computed(() => payment.isPaying),
    start: exclusive(async () => {
      if (await requireLogin()) await withLoading(t('common.loading'), identity.load())
    }),
    confirmPay() {
      if (isIosPlatform()) pay('APPLE')
      else isChoosingMethod.value = true
    },
    async goFreeMix() {
      // A falsy result leaves the offer as it was.
      if (await openPage('pages/sound/vud/mix')) close()
    },
  })
}
