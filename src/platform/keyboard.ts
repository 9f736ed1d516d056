import { ref } from 'vue'
import { isIosPlatform } from './host'

/** The window's height without what the on-screen keyboard covers. */
export const visibleHeight = ref(globalThis.innerHeight)

export const isKeyboardVisible = ref(false)

/** Hides the on-screen keyboard; returns whether there was one. */
export function hideKeyboard(): boolean {
  if (!isKeyboardVisible.value) return false
  ;(document.activeElement as HTMLElement | null)?.blur()
  return true
}

const isFieldFocused = () => !!document.activeElement?.matches('input, textarea')

/**
 * Keeps `--keyboard` on the document: the height that the on-screen keyboard covers, or 0 where the window itself
 * shrinks. The whole app shrinks by it (App.vue), so no page has to.
 */
export function followKeyboard() {
  const view = globalThis.visualViewport
  if (!view) return
  // Where the window itself shrinks, only its earlier height tells that a keyboard is there.
  let full = { width: innerWidth, height: innerHeight }
  const measure = () => {
    const covered = view.scale > 1.01 ? 0 : Math.max(0, Math.round(innerHeight - view.height))
    document.documentElement.style.setProperty('--keyboard', `${covered}px`)
    visibleHeight.value = innerHeight - covered
    if (innerWidth !== full.width || innerHeight > full.height)
      full = { width: innerWidth, height: innerHeight }
    isKeyboardVisible.value = full.height - visibleHeight.value > 120 && isFieldFocused()
    if (!covered) return
    // The app shrinks by itself, so undo the browser's scrolling.
    scrollTo(0, 0)
    document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  view.addEventListener('resize', measure)
  // If it was the window that became lower, no resize follows when the user leaves the field.
  addEventListener('focusout', () => setTimeout(() => (isKeyboardVisible.value &&= isFieldFocused()), 500))
}

/** Corrects what the text fields learn from the keyboard; the listeners run before those of the fields. */
export function correctTyping() {
  // `v-model` ignores a word while the keyboard composes it. Android keyboards compose every word until a space
  // follows, and a tap on "send" does not end that, so `v-model` must not learn of it. On iOS only Chinese and
  // Japanese are composed: there, a list is not filtered by half a word.
  const listFilters = '[enterkeyhint=search], [role=combobox]'
  const onCompositionStart = (event: Event) =>
    (isIosPlatform() && (event.target as Element).matches(listFilters)) || event.stopPropagation()
  addEventListener('compositionstart', onCompositionStart, true)

  const takeFullWidthDigits = (event: Event) => {
    const field = event.target as HTMLInputElement
    const text = /numeric|decimal/.test(field.inputMode) ? field.value.normalize('NFKC') : field.value
    if (text === field.value) return
    // A field that changes during a composition gets the composed digits twice.
    if (/Composition/.test((event as InputEvent).inputType)) return event.stopPropagation()
    field.value = text
    if (event.type === 'compositionend') field.dispatchEvent(new Event('input', { bubbles: true }))
  }
  addEventListener('input', takeFullWidthDigits, true)
  addEventListener('compositionend', takeFullWidthDigits, true)
}
