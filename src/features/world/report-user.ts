import { api } from '@/api'
import type { Id } from '@/api/call'
import { requireLogin } from '@/api/login'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'

/** Sends a report, for a visitor after a login, and shows the outcome. True when the service has accepted it. */
export async function reportUser(id: Id, message: string): Promise<boolean> {
  if (!(await requireLogin())) return false
  const sent = await succeeds(api.varIvazu.userReport({ id, flag: 1, message }), t('common.fail'))
  if (sent) showToast(t('subscription.reportSuccess'), { icon: 'success' })
  return sent
}
