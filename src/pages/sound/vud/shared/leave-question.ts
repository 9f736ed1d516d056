import type { ConfirmOptions } from '@/shell/dialogs'
import { t } from '@/texts'

/** What a page asks before it drops a made voice; `content` says what would be lost. */
export const leaveQuestion = (content: string): ConfirmOptions => ({
  title: t('sound.designPage.unsavedTitle'),
  content,
  cancelText: t('sound.designPage.continueEditing'),
  confirmText: t('sound.designPage.confirmExit'),
})
