import { proxyRefs, ref } from 'vue'
import { onBackPress, useClosePage } from '@/shell/pages'

/** Asks before the back button leaves a voice that has not been saved. */
export function useLeaveGuard(isUnsaved: () => boolean, discard?: () => void) {
  const closePage = useClosePage()
  const isAsking = ref(false)
  let mayLeave = false

  onBackPress(() => (isAsking.value = !mayLeave && isUnsaved()))

  function leave(after = 0) {
    mayLeave = true
    isAsking.value = false
    closePage({ after })
  }

  function confirmExit() {
    if (!mayLeave) discard?.()
    leave()
  }

  return proxyRefs({ isAsking, leave, confirmExit })
}
