import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import type { PayChannelKey } from '@/api/modules/payment'
import { createPrepayOrder } from '@/features/payment/orders'
import { purchaseTexts, usePayment } from '@/features/payment/payment'
import { fetchTileBalance } from '@/features/payment/tile-balance'
import { isIosPlatform } from '@/platform/host'
import { onPageShow } from '@/shell/pages'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { rechargeTiers, toPack, type TilePack } from './packs'

export function createRecharge(preselectedId?: string) {
  const balance = useLoader(async () => (await fetchTileBalance()).balance)
  const products = useLoader(async () => (await api.wa.getProducts()).data?.map(toPack))
  const packs = computed(() => (products.data?.length ? products.data : rechargeTiers))
  const channel = ref<PayChannelKey>(isIosPlatform() ? 'APPLE' : 'WX')

  // Kept by id, so that the service's list cannot put another pack in the place of the chosen one.
  const chosenId = ref<string>()
  const pack = computed(() => {
    const list = packs.value
    const find = (id?: string) => list.find(({ productId }) => productId === id)
    return find(chosenId.value) ?? find(preselectedId) ?? list[chosenId.value ? 0 : 1] ?? list[0]
  })

  const payment = usePayment({
    goods: 'wa_recharge',
    texts: purchaseTexts,
    /** The old balance would look as if the tiles had not arrived. */
    onPaid() {
      balance.data = undefined
      void balance.load()
    },
  })

  // Again after each payment, because the service refuses an old price.
  watch(
    () => payment.isPaying,
    isPaying => void (isPaying || products.load()),
    { immediate: true },
  )
  // Also on return: a payment may have been settled while the page was hidden.
  onPageShow(() => void balance.load())

  return proxyRefs({
    balance,
    packs,
    pack,
    channel,
    isPaying: computed(() => payment.isPaying),
    select: ({ productId }: TilePack) => void (chosenId.value = productId),
    pay() {
      const { productId, cents } = pack.value
      payment.pay(channel.value, {
        item: productId,
        cents,
        appleProductId: productId,
        createOrder: channel =>
          createPrepayOrder(channel, {
            bizType: 'WATILE',
            productId,
            amount: cents,
            subject: t('wa.rechargeTitle'),
          }),
      })
    },
  })
}
