import type { Ref } from 'vue'
import { goBack, loadComponent, pageStack, topPage, handleBackPress } from '../pages'
import { holdAt, slide, type Pair } from './slide'

const edge = 24
const slop = 8

/**
 * A finger that starts at the left edge takes the top page along and uncovers the one below. Let go beyond a third
 * of the way, or with a flick, it closes the page, unless the page uses the step back itself.
 */
export function useBackSwipe(moving: Ref<number>) {
  let swipe:
    { x: number; y: number; width: number; pair?: Pair; at: number; time: number; speed: number } | undefined

  function onTouchStart(event: TouchEvent) {
    const stack = event.currentTarget as HTMLElement
    const { left, width } = stack.getBoundingClientRect()
    const { clientX, clientY } = event.touches[0]
    const possible = event.touches.length === 1 && clientX - left < edge && !moving.value
    if (!possible || pageStack.length < 2 || topPage()!.record.backSwipe === false) return
    swipe = { x: clientX, y: clientY, width, at: 0, time: event.timeStamp, speed: 0 }
    loadComponent(pageStack.at(-2)!).catch(() => {}) // `goBack` reports the failure
    stack.addEventListener('touchmove', onTouchMove, { passive: false })
    stack.addEventListener('touchend', onTouchEnd)
    stack.addEventListener('touchcancel', onTouchEnd)
  }

  function onTouchMove(event: TouchEvent) {
    if (!swipe) return
    const { clientX, clientY } = event.touches[0]
    const [right, down] = [clientX - swipe.x, Math.abs(clientY - swipe.y)]
    if (!swipe.pair) {
      if (Math.max(Math.abs(right), down) < slop) return
      if (right <= down) return end(event)
      const upper = (event.currentTarget as HTMLElement).lastElementChild as HTMLElement
      swipe.pair = { upper, lower: upper.previousElementSibling as HTMLElement }
      moving.value++
    }
    event.preventDefault()
    const at = Math.min(1, Math.max(0, right / swipe.width))
    swipe.speed = ((at - swipe.at) * swipe.width) / Math.max(1, event.timeStamp - swipe.time)
    Object.assign(swipe, { at, time: event.timeStamp })
    holdAt(swipe.pair, at)
  }

  function end(event: TouchEvent) {
    const stack = event.currentTarget as HTMLElement
    stack.removeEventListener('touchmove', onTouchMove)
    stack.removeEventListener('touchend', onTouchEnd)
    stack.removeEventListener('touchcancel', onTouchEnd)
    const ended = swipe
    swipe = undefined
    return ended
  }

  async function onTouchEnd(event: TouchEvent) {
    const { pair, at, speed } = end(event) ?? { at: 0, speed: 0 }
    if (!pair) return
    const leaves = event.type === 'touchend' && (at > 0.35 || speed > 0.4) && !handleBackPress()
    await slide(pair, at, leaves ? 1 : 0)
    if (leaves) {
      holdAt(pair, 1)
      await goBack(1, 'none')
    }
    holdAt(pair)
    moving.value--
  }

  return onTouchStart
}
