import { ApiError } from '@/api/errors'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'

/** Like `showFailure`, but shows the service's message only if it is short and not technical. */
export function showFriendlyFailure(error: unknown, fallback: string, busy?: string) {
  if (!(error instanceof ApiError) || !error.data?.msg || error.isSettled) return showFailure(error, fallback)
  showToast(friendlyServerMsg(error.data.msg, fallback, busy), { icon: 'error' })
}

/** Returns the service's message if it is short and not technical. */
export function friendlyServerMsg(message: string, fallback: string, busy = t('chat.visionBusy')): string {
  const text = message.trim()
  if (/[<>]|html|json|stack|exception|50\d|gateway|timeout|nginx/i.test(text)) return busy
  return text && text.length <= 40 ? text : fallback
}
