import { api } from '@/api'
import type { Id } from '@/api/call'
import { failureText } from '@/api/http'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

/** Sends a report and shows the outcome. True when the service has accepted it. */
export async function reportUser(id: Id, message: string): Promise<boolean> {
  try {
    await api.varIvazu.userReport({ id, flag: 1, message })
    showToast(t('subscription.reportSuccess'), { icon: 'success' })
    return true
  } catch (error) {
    showToast(failureText(error, t('common.fail')), { icon: 'error' })
    return false
  }
}
