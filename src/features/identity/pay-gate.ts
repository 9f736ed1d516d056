import { LockKeyhole, UserRoundCheck } from 'lucide-vue-next'
import type { PaymentBlockReason } from '@/api/modules/identity'
import { askConfirm } from '@/shell/dialogs'
import { goBack, openPage, pageStack, relaunchPage, topPage } from '@/shell/pages'
import { t } from '@/texts'

/** Leaves a page on which the user may not pay. */
export const leaveGatedPage = () =>
  pageStack.length > 1 ? goBack() : relaunchPage('pages/world/index/index')

/** Tells the user what must be done before they may pay; true when the page for that was opened over this one. */
export async function openPayGate(
  reason: PaymentBlockReason,
  { leaveOnCancel = false } = {},
): Promise<boolean> {
  const page = topPage()
  const needsGuardian = reason === 'GUARDIAN_CONSENT'
  const confirmed = await askConfirm({
    icon: needsGuardian ? UserRoundCheck : LockKeyhole,
    title: t(needsGuardian ? 'payGate.guardianTitle' : 'payGate.realNameTitle'),
    content: t(needsGuardian ? 'payGate.guardianContent' : 'payGate.realNameContent'),
    confirmText: t(needsGuardian ? 'payGate.goGuardian' : 'payGate.goRealName'),
  })
  if (confirmed) await openPage(needsGuardian ? 'pages/user/guardian/index' : 'pages/user/identityAuth/index')
  else if (leaveOnCancel && page === topPage()) await leaveGatedPage()
  return confirmed
}
