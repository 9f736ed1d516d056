import { proxyRefs, ref } from 'vue'
import { ApiError, failureText } from '@/api/http'
import { showToast } from '@/shell/toast'

type SheetKind = 'enable' | 'recharge'
export type Tiles = ReturnType<typeof createTiles>

const sheetKinds: Partial<Record<string, SheetKind>> = { 55001: 'enable', 55002: 'recharge' }

/** The tile sheet, and the action that waits for it. */
export function createTiles() {
  const isOpen = ref(false)
  const kind = ref<SheetKind>('enable')
  let blocked: (() => unknown) | undefined

  function open(wanted: SheetKind) {
    kind.value = wanted
    isOpen.value = true
  }

  /** Opens the sheet if the request lacked tiles, and keeps `retry` for when they are on; else shows the failure. */
  function report(error: unknown, fallback: string, retry?: () => unknown) {
    const wanted = retry && error instanceof ApiError && sheetKinds[String(error.code)]
    if (!wanted) return showToast(failureText(error, fallback))
    blocked = retry
    open(wanted)
  }

  const forgetBlocked = () => (blocked = undefined)

  function retryBlocked() {
    const retry = blocked
    forgetBlocked()
    retry?.()
  }

  return proxyRefs({ isOpen, kind, open, report, retryBlocked, forgetBlocked })
}
