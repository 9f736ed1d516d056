import { useEventListener } from '@vueuse/core'
import { usePage } from '@/shell/pages'

const edge = 32

/**
 * Reports a finished swipe from the left edge of the page or of its layers. For pages that turn the shell's back swipe
 * off, because that one drags the page along.
 */
export function useEdgeSwipe(onSwipe: (deltaX: number, deltaY: number) => void) {
  const page = usePage()
  let start: Touch | undefined

  useEventListener(
    'touchstart',
    ({ touches, target }) => {
      const view = page.scroller?.parentElement
      const isAtEdge =
        view?.contains(target as Node) && touches[0].clientX - view.getBoundingClientRect().left <= edge
      start = touches.length === 1 && isAtEdge ? touches[0] : undefined
    },
    { passive: true },
  )
  useEventListener('touchcancel', () => (start = undefined))
  useEventListener('touchend', ({ changedTouches }) => {
    const end = changedTouches[0]
    if (start) onSwipe(end.clientX - start.clientX, end.clientY - start.clientY)
    start = undefined
  })
}
