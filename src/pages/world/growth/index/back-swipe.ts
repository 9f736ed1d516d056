import { clamp } from '@vueuse/core'
import { goBack } from '@/shell/pages'
import { appWidth } from '@/platform/window'
import type { Swipe } from './galaxy/contract'

/** A long, mostly horizontal swipe from the left edge. */
export function isBackSwipe({ startX, startY, endX, endY, viewportWidth }: Swipe): boolean {
  const edge = clamp(0.12 * viewportWidth, 24, 48)
  const distance = endX - startX
  return (
    startX <= edge &&
    distance >= Math.max(72, 0.22 * viewportWidth) &&
    distance > 1.25 * Math.abs(endY - startY)
  )
}

/** Takes client coordinates; on a wide window the app is a column in the middle. */
export function commitBackSwipe(swipe: Swipe) {
  const left = (innerWidth - appWidth()) / 2
  if (isBackSwipe({ ...swipe, startX: swipe.startX - left, endX: swipe.endX - left })) void goBack()
}

/** Listeners for `v-on`. The app's own back swipe is off here, because it would take the drags that turn the galaxy. */
export function createBackSwipe() {
  let start: Touch | undefined
  return {
    touchstartPassive({ touches, target }: TouchEvent) {
      start =
        touches.length > 1 || (target as Element).closest('[data-no-back-swipe]') ? undefined : touches[0]
    },
    touchend({ changedTouches }: TouchEvent) {
      const end = changedTouches[0]
      if (start)
        commitBackSwipe({
          startX: start.clientX,
          startY: start.clientY,
          endX: end.clientX,
          endY: end.clientY,
          viewportWidth: appWidth(),
        })
      start = undefined
    },
    touchcancel: () => (start = undefined),
  }
}
