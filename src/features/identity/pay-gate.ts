import { UserRoundCheck } from 'lucide-vue-next'
import { askConfirm } from '@/shell/dialogs'
import { goBack, openPage, pageStack, relaunchPage, topPage } from '@/shell/pages'
import { t } from '@/texts'

/** Leaves a page on which the user may not pay. */
export const leaveGatedPage = () =>
  pageStack.length > 1 ? goBack() : relaunchPage('pages/world/index/index')

/** Tells a child that paying needs a guardian's consent; true when the guardian page was opened. */
export async function openGuardianPayGate({ leaveOnCancel = false } = {}): Promise<boolean> {
  const page = topPage()
  const confirmed = await askConfirm({
    icon: UserRoundCheck,
    title: t('payGate.guardianTitle'),
    content: t('payGate.guardianContent'),
    confirmText: t('payGate.goGuardian'),
  })
  if (confirmed) await openPage('pages/user/guardian/index')
  else if (leaveOnCancel && page === topPage()) await leaveGatedPage()
  return confirmed
}
