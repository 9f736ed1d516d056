import { isIosPlatform } from '@/platform/host'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

type Field = HTMLInputElement | HTMLTextAreaElement

/** What all text fields of the app have in common. The first two listeners run before those of the field. */
export function watchTyping() {
  addEventListener('compositionstart', keepModelCurrent, true)
  addEventListener('input', takeFullWidthDigits, true)
  addEventListener('beforeinput', reportCutText)
}

/**
 * `v-model` ignores a word while the keyboard composes it. Android keyboards compose every word until a space follows,
 * and a tap on "send" does not end that, so `v-model` must not learn of it. On iOS only Chinese and Japanese are
 * composed: there, a list is not filtered by half a word.
 */
function keepModelCurrent(event: Event) {
  const isFilter = (event.target as Field).matches('[enterkeyhint=search], [role=combobox]')
  if (!isFilter || !isIosPlatform()) event.stopPropagation()
}

function takeFullWidthDigits({ target }: Event) {
  const field = target as Field
  if (!field.matches('[inputmode=numeric], [inputmode=decimal]')) return
  const text = field.value.normalize('NFKC')
  if (text !== field.value) field.value = text
}

/** The browser cuts a pasted text at the field's `maxlength` without a word. */
function reportCutText({ target, data, inputType }: InputEvent) {
  const added = data?.trimEnd().length ?? 0
  if (added < 2 || inputType === 'insertCompositionText') return
  const { value, maxLength, selectionStart, selectionEnd } = target as Field
  if (maxLength >= 0 && value.length - (selectionEnd! - selectionStart!) + added > maxLength)
    showToast(t('common.textCut', { max: maxLength }), { icon: 'none', duration: 2500 })
}
