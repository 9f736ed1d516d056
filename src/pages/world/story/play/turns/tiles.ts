import { proxyRefs, ref } from 'vue'
import { tileSheetKindOf, type TileSheetKind } from '@/features/story/tile-sheet'
import { showFailure } from '@/utils/app/failure'

export type Tiles = ReturnType<typeof createTiles>

/** The tile sheet, and the action that waits for it. */
export function createTiles() {
  const isOpen = ref(false)
  const kind = ref<TileSheetKind>('enable')
  let blocked: (() => unknown) | undefined

  function open(wanted: TileSheetKind) {
    kind.value = wanted
    isOpen.value = true
  }

  /** Opens the sheet if the request lacked tiles, and keeps `retry` for when they are on; else shows the failure. */
  function report(error: unknown, fallback: string, retry?: () => unknown) {
    const wanted = retry && tileSheetKindOf(error)
    if (!wanted) return showFailure(error, fallback)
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
