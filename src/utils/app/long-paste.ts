import { showToast } from '@/shell/toast'
import { t } from '@/texts'

/** For `@beforeinput`: tells that a pasted text is too long. The browser cuts it at the `maxlength` without a word. */
export function reportLongPaste({ target, data, inputType }: InputEvent) {
  const added = data?.trimEnd().length ?? 0
  if (added < 2 || inputType === 'insertCompositionText') return
  const { value, maxLength, selectionStart, selectionEnd } = target as HTMLInputElement
  if (maxLength >= 0 && value.length - (selectionEnd! - selectionStart!) + added > maxLength)
    showToast(t('common.textCut', { max: maxLength }), { icon: 'none', duration: 2500 })
}
