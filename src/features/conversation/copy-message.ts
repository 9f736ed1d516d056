import { copyText } from '@/platform/clipboard'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

export async function copyMessageText(text: string): Promise<boolean> {
  const isCopied = await copyText(text)
  showToast(t(isCopied ? 'chat.copySuccess' : 'chat.copyFailed'), { icon: isCopied ? 'success' : 'error' })
  return isCopied
}
