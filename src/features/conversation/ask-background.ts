import { askAction, askConfirm } from '@/shell/dialogs'
import { t } from '@/texts'
import { chooseImageWithPermission } from '@/utils/media/choose-image'

/** Lets the user pick a chat background, or clear the present one. Undefined when cancelled. */
export async function askBackground(hasBackground: boolean): Promise<File | 'clear' | undefined> {
  if (hasBackground) {
    const items = [t('chat.changeBackground'), { text: t('chat.clearBackground'), tone: 'danger' as const }]
    const choice = await askAction({ items })
    if (choice < 0) return undefined
    if (choice === 1) {
      const question = { title: t('common.tips'), content: t('chat.clearBackgroundConfirm') }
      return (await askConfirm({ ...question, tone: 'warning' })) ? 'clear' : undefined
    }
  }
  const [file] = await chooseImageWithPermission()
  return file
}
