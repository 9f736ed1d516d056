import { askConfirm } from '@/shell/dialogs'
import { onBackPress, useClosePage } from '@/shell/pages'
import { t } from '@/texts'

interface LeaveGuard {
  isUnsaved: () => boolean
  /** Back waits for a running save, which a discard could otherwise overtake. */
  isSaving: () => boolean
  /** Key of the text that says what would be lost. */
  warning: string
  discard?: () => void
}

/** Asks before the back button leaves a voice that has not been saved. */
export function useLeaveGuard({ isUnsaved, isSaving, warning, discard }: LeaveGuard) {
  const closePage = useClosePage()

  async function askToLeave() {
    const confirmed = await askConfirm({
      tone: 'danger',
      title: t('sound.designPage.unsavedTitle'),
      content: t(warning),
      cancelText: t('sound.designPage.continueEditing'),
      confirmText: t('sound.designPage.confirmExit'),
      maskClosable: true,
    })
    if (!confirmed) return
    discard?.()
    closePage()
  }

  onBackPress(() => {
    if (isUnsaved() && !isSaving()) void askToLeave()
    return isUnsaved()
  })
}
