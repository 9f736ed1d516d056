import { getCurrentScope, proxyRefs, ref } from 'vue'
import { userStore } from '@/store/user'
import { detectCrisisText } from './crisis-text'

/** What was recognised in a recording after its page had closed. The next conversation shows the notice. */
let missed: { text: string; user: number } | undefined

/** The state of a page's `CareNoticeDialog`. */
export function useCareNotice() {
  const scope = getCurrentScope()!
  const isOpen = ref(false)
  let next: (() => unknown) | undefined

  /** Opens the notice if the text mentions self-harm, and returns whether it did. Its button then runs `then`. */
  function openFor(text: string, then?: () => unknown): boolean {
    if (!scope.active) missed = { text, user: userStore.userCount() }
    if (!scope.active || !detectCrisisText(text)) return false
    next = then
    return (isOpen.value = true)
  }

  if (missed?.user === userStore.userCount()) openFor(missed.text)
  missed = undefined

  return proxyRefs({ isOpen, openFor, confirm: () => next?.() })
}
