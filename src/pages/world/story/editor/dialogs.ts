import { askConfirm, askQuestion, type ConfirmOptions } from '@/shell/dialogs'
import { t } from '@/texts'

export const ask = (options: ConfirmOptions) => askConfirm({ maskClosable: true, ...options })

export const warn = (title: string, content: string) =>
  ask({ title, content, tone: 'warning', showCancel: false })

/** Only the button discards: back and a tap beside the card keep the script. */
export async function askToDiscard(reason: string): Promise<boolean> {
  const answer = await askQuestion({
    title: t('story.saveBlockedTitle'),
    content: reason,
    cancelText: t('story.saveBlockedDiscard'),
    confirmText: t('story.saveBlockedFix'),
    maskClosable: true,
  })
  return answer === 'cancel'
}
