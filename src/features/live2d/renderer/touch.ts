import { useEventListener } from '@vueuse/core'
import { normalizeTransform, type Live2dTransform } from '../transform'
import type { Animation } from './animation'

/** Takes the host's touches from the system until the surrounding scope ends. */
function useTouches(host: HTMLElement, onTouch: (fingers: Touch[], type: string) => void) {
  useEventListener(
    host,
    ['touchstart', 'touchmove', 'touchend', 'touchcancel'],
    (event: TouchEvent) => {
      if (event.cancelable) event.preventDefault()
      onTouch([...event.touches], event.type)
    },
    { passive: false },
  )
}

interface Placement {
  read(): Live2dTransform
  write(transform: Live2dTransform): void
  shownSize(): { width: number; height: number }
  onEnd(): void
}

const distance = ([one, other]: Touch[]) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) || 1

/** One finger moves the model and two scale it. `onEnd` is called when the last finger is lifted. */
export function bindGestures(host: HTMLElement, { read, write, shownSize, onEnd }: Placement) {
  let last: Touch | undefined
  let pinch: { distance: number; scale: number } | undefined

  useTouches(host, (fingers, type) => {
    const [finger] = fingers
    const { scale, x, y } = read()
    if (type !== 'touchmove') {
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
  useTouches(host, ([finger], type) => {
    if (!finger) return animation.release()
    const { left, top, width, height } = host.getBoundingClientRect()
    animation.focus(
      ((finger.clientX - left) / (width || 1)) * 2 - 1,
      1 - ((finger.clientY - top) / (height || 1)) * 2,
    )
    if (type === 'touchstart') animation.react()
  })
}
