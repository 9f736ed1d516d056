import { useDrag } from '../drag'
import { goBack, loadComponent, pageStack, topPage, handleBackPress, type Page } from '../pages'
import { holdAt, slide, type Pair } from './slide'

const edge = 24

interface Motion {
  isMoving: () => boolean
  startMoving: (uncovered?: Page) => () => void
}

/**
 * A finger that starts at the left edge drags the top page aside and uncovers the one below. Released beyond a third
 * of the width, or with a flick, it closes the page, unless the page handles the back press itself. A layer with an
 * edge swipe of its own opts out with `data-no-back-swipe`.
 */
export function useBackSwipe(stack: () => HTMLElement | undefined, { isMoving, startMoving }: Motion) {
  let pair: Pair
  let stopMoving: () => void
  let width = 0
  const progress = (deltaX: number) => Math.min(1, Math.max(0, deltaX / width))

  async function settle(from: number, closes: boolean) {
    // While the page below has no code yet, this one slides back and stays usable.
    const slidesOut = closes && !!pageStack.at(-2)?.component
    await slide(pair, from, slidesOut ? 1 : 0)
    if (slidesOut) {
      holdAt(pair, 1)
      await goBack(1, 'none')
    }
    holdAt(pair)
    stopMoving()
    if (closes && !slidesOut) await goBack()
  }

  useDrag(stack, {
    capture: true,
    outlastsScrolling: true,
    threshold: 6, // before the browser takes the touch for scrolling
    canPress({ pointerType, clientX, target }) {
      if (pointerType === 'mouse' || isMoving()) return false
      if ((target as Element).closest('[data-no-back-swipe]')) return false
      if (pageStack.length < 2 || topPage()!.record.backSwipe === false) return false
      if (clientX - stack()!.getBoundingClientRect().left >= edge) return false
      loadComponent(pageStack.at(-2)!).catch(() => {}) // `goBack` reports the failure
      return true
    },
    canStart: ({ deltaX, deltaY }) => deltaX > Math.abs(deltaY),
    onStart() {
      const upper = stack()!.lastElementChild as HTMLElement
      pair = { upper, lower: upper.previousElementSibling as HTMLElement }
      width = stack()!.clientWidth
      stopMoving = startMoving(pageStack.at(-2))
    },
    onMove: ({ deltaX }) => holdAt(pair, progress(deltaX)),
    onEnd({ deltaX, velocityX, cancelled }) {
      const at = progress(deltaX)
      void settle(at, !cancelled && (at > 0.35 || velocityX > 0.4) && !handleBackPress())
    },
  })
}
