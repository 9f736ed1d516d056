import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { MemberPlan, MemberPlanType } from '@/api/modules/member'
import type { PayChannelKey } from '@/api/modules/payment'
import { appleProductIds } from '@/features/payment/apple'
import { createMemberOrder } from '@/features/payment/orders'
import { usePayment } from '@/features/payment/payment'
import { isIosPlatform } from '@/platform/host'
import { onPageRefresh } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { refreshUserInfo } from '@/utils/app/session'
import { useLoader } from '@/utils/async/loader'
import { defaultPlan, isOnSale, visiblePlans } from './plans'

export type MemberPage = ReturnType<typeof createMemberPage>

/** Refreshes the stored user, whose avatar the page shows, and returns their name in the world. */
async function fetchWorldNickname() {
  await refreshUserInfo()
  const { id } = userStore.state.userInfo
  return id ? (await api.varIvazu.userInfo(id)).data?.nickname : ''
}

export function createMemberPage() {
  const info = useLoader(async () => (await api.member.getInfo()).data ?? {})
  const plans = useLoader(async () => visiblePlans((await api.member.getPlans()).data))
  const nickname = useLoader(fetchWorldNickname)
  const chosenType = ref<MemberPlanType>()
  const paySheetVisible = ref(false)

  const selectedPlan = computed(
    () => plans.data?.find(plan => plan.planType === chosenType.value) ?? defaultPlan(plans.data ?? []),
  )

  const payment = usePayment({
    goods: 'member',
    texts: {
      confirming: 'member.paymentProcessing',
      cancelled: 'member.paymentCancelled',
      failed: 'member.paymentFailed',
      notCreated: () => t('member.createOrderFailed'),
    },
    /** The old record would offer the plan again for as long as the new one is missing. */
    onPaid() {
      paySheetVisible.value = false
      info.data = undefined
      void info.load()
    },
  })

  function load() {
    if (!userStore.isLoggedIn()) return
    void info.load()
    if (!plans.data) void plans.load()
    if (nickname.data === undefined) void nickname.load()
  }
  // On return, a payment may have been settled while the page was hidden; at midnight, the day's allowance starts again.
  onPageRefresh(load)

  function pay(channel: PayChannelKey) {
    paySheetVisible.value = false
    if (!selectedPlan.value) return
    const { planType, priceCents } = selectedPlan.value
    payment.pay(channel, {
      item: planType,
      cents: priceCents,
      appleProductId: appleProductIds.memberProductIds[planType],
      createOrder: channel => createMemberOrder(channel, planType),
    })
  }

  function select(plan: MemberPlan): boolean {
    if (isOnSale(plan)) chosenType.value = plan.planType
    else showToast(plan.unavailableReason || t('member.planUnavailable'))
    return isOnSale(plan)
  }

  return proxyRefs({
    info,
    plans,
    selectedPlan,
    paySheetVisible,
    isPaying: computed(() => payment.isPaying),
    /** Empty while it loads. */
    name: computed(() => nickname.data || (nickname.loading ? '' : t('subscription.unnamedMother'))),
    load,
    pay,
    select,
    buy(plan: MemberPlan) {
      if (payment.isPaying || !select(plan)) return
      if (isIosPlatform()) pay('APPLE')
      else paySheetVisible.value = true
    },
  })
}
