import { getCurrentScope, proxyRefs, ref } from 'vue'
import { userStore } from '@/store/user'
import { detectCrisisText } from './crisis-text'

/** What was recognised in recordings after their page had closed. The next conversation shows the notice. */
const missed: { text: string; user: number }[] = []

/** The state of a page's `CareNoticeDialog`. */
export function useCareNotice() {
  const scope = getCurrentScope()!
  const isOpen = ref(false)
  let next: (() => unknown) | undefined

  /** Opens the notice if the text mentions self-harm, and returns whether it did. Its button then runs `then`. */
  function openFor(text: string, then?: () => unknown): boolean {
    if (!scope.active) missed.push({ text, user: userStore.loginNumber() })
    if (!scope.active || !detectCrisisText(text)) return false
    next = then
    return (isOpen.value = true)
  }

  for (const { text, user } of missed.splice(0)) if (user === userStore.loginNumber()) openFor(text)

  return proxyRefs({ isOpen, openFor, confirm: () => next?.() })
}
