import { proxyRefs, ref } from 'vue'
import { leaveGatedPage } from '@/features/identity/pay-gate'
import { fetchIdentityStatus } from '@/features/identity/status'
import { onPageShow, openPage } from '@/shell/pages'
import { useLoader } from '@/utils/async/loader'
import { isOn } from '@/utils/format/values'

/** Why the user may not pay; undefined when they may, and also when the status cannot be read. */
async function fetchPaymentBlockReason() {
  const status = await fetchIdentityStatus().catch(() => undefined)
  return isOn(status?.paymentEligible ?? true) ? undefined : status?.paymentBlockReason || 'REAL_NAME'
}

/** Checks whether the user may pay each time the page shows, unless `isPaused`. */
export function usePaymentGate(isPaused: () => boolean) {
  const isBlocked = ref(false)
  const needsGuardian = ref(false)
  const check = useLoader(fetchPaymentBlockReason, {
    onData(reason) {
      isBlocked.value = !!reason
      needsGuardian.value = reason === 'GUARDIAN_CONSENT'
    },
  })
  onPageShow(() => {
    if (!isPaused() && !isBlocked.value && !check.loading) void check.load()
  })

  return proxyRefs({
    isBlocked,
    needsGuardian,
    leave() {
      isBlocked.value = false
      void leaveGatedPage()
    },
    async verify() {
      const opened = await openPage(
        needsGuardian.value ? 'pages/user/guardian/index' : 'pages/user/identityAuth/index',
      )
      if (opened) isBlocked.value = false
    },
  })
}
