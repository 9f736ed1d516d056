import { copyText } from '@/platform/clipboard'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

/** Copies the text, and shows `copiedTip` or that it failed. */
export async function copyWithToast(text: string, copiedTip: string) {
  if (await copyText(text)) showToast(copiedTip, { icon: 'success' })
  else showToast(t('message.copyFailed'), { icon: 'error' })
}
