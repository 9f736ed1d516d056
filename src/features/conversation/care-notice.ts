import { getCurrentScope, proxyRefs, ref } from 'vue'
import { detectCrisisText } from './crisis-text'

/** The state of a page's `CareNoticeDialog`. */
export function useCareNotice() {
  const scope = getCurrentScope()!
  const isOpen = ref(false)
  let next: (() => unknown) | undefined

  /** Opens the notice if the text mentions self-harm, and returns whether it did. Its button then runs `then`. */
  function openFor(text: string, then?: () => unknown): boolean {
    // A closed page cannot show the notice, and must not hold back the next one either.
    if (!scope.active || !detectCrisisText(text)) return false
    next = then
    return (isOpen.value = true)
  }

  return proxyRefs({ isOpen, openFor, confirm: () => next?.() })
}
