import { useEventListener } from '@vueuse/core'
import { usePage } from '@/shell/pages'

const edge = 32

const isBackSwipe = (deltaX: number, deltaY: number) => deltaX >= Math.max(72, 1.25 * Math.abs(deltaY))

/** A swipe from the left edge that does not drag the page along, since back seldom closes the editor. */
export function useEdgeSwipe(onSwipe: () => void) {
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
    if (start && isBackSwipe(end.clientX - start.clientX, end.clientY - start.clientY)) onSwipe()
    start = undefined
  })
}
