import { useEventListener } from '@vueuse/core'
import { normalizeTransform, type Live2dTransform } from '../transform'
import type { Animation } from './animation'

/** Reports every change of the fingers, or the mouse, that went down on the host, until the surrounding scope ends. */
function usePointers(host: HTMLElement, onChange: (fingers: PointerEvent[], type: string) => void) {
  const fingers = new Map<number, PointerEvent>()
  function update(event: PointerEvent) {
    if (event.type === 'pointerup' || event.type === 'pointercancel') fingers.delete(event.pointerId)
    else fingers.set(event.pointerId, event)
    onChange([...fingers.values()], event.type)
  }
  useEventListener(host, 'pointerdown', event => event.button || update(event))
  useEventListener(
    ['pointermove', 'pointerup', 'pointercancel'],
    event => fingers.has(event.pointerId) && update(event),
  )
}

interface Placement {
  read(): Live2dTransform
  write(transform: Live2dTransform): void
  shownSize(): { width: number; height: number }
  onEnd(): void
}

const distance = ([one, other]: PointerEvent[]) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) || 1

/** One finger moves the model and two scale it. `onEnd` is called when the last finger is lifted. */
export function bindGestures(host: HTMLElement, { read, write, shownSize, onEnd }: Placement) {
  let last: PointerEvent | undefined
  let pinch: { distance: number; scale: number } | undefined

  usePointers(host, (fingers, type) => {
    const [finger] = fingers
    const { scale, x, y } = read()
    if (type !== 'pointermove') {
      if (last && !finger) onEnd()
      pinch = fingers.length > 1 ? { distance: distance(fingers), scale } : undefined
    } else if (pinch && fingers.length > 1) {
      write(normalizeTransform({ x, y, scale: (pinch.scale * distance(fingers)) / pinch.distance }))
    } else if (last && fingers.length === 1) {
      const { width, height } = shownSize()
      const moved = {
        x: x + (finger.clientX - last.clientX) / width,
        y: y + (finger.clientY - last.clientY) / height,
      }
      write(normalizeTransform({ scale, ...moved }))
    }
    last = finger
  })
}

/** The doll looks at the finger and reacts when it comes down. */
export function bindTouchReactive(host: HTMLElement, animation: Animation) {
  usePointers(host, ([finger], type) => {
    if (!finger) return animation.release()
    const { left, top, width, height } = host.getBoundingClientRect()
    animation.focus(
      ((finger.clientX - left) / (width || 1)) * 2 - 1,
      1 - ((finger.clientY - top) / (height || 1)) * 2,
    )
    if (type === 'pointerdown') animation.react()
  })
}
