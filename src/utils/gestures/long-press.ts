import { vibrateShort } from '@/platform/vibration'
import { swallowNextClick } from '@/shell/drag'
import { isCovered } from '@/shell/pages'
import { useTimer } from '@/utils/async/timer'

/**
 * Calls `run` after a press of `delay` ms, on a right click and on the context menu key; returns the listeners for
 * `v-on`. The release does not click.
 */
export function useLongPress(
  run: (element: HTMLElement, point: { x: number; y: number }) => void,
  delay = 380,
  { shrink = true } = {},
) {
  const hold = useTimer()
  let start = { x: 0, y: 0 }
  let pressAnimation: Animation | undefined

  function end() {
    hold.cancel()
    pressAnimation?.reverse()
    pressAnimation = undefined
  }

  return {
    pointerdown({ isPrimary, button, clientX, clientY, currentTarget }: PointerEvent) {
      end()
      if (!isPrimary || button) return
      start = { x: clientX, y: clientY }
      const element = currentTarget as HTMLElement
      if (shrink && !matchMedia('(prefers-reduced-motion: reduce)').matches)
        pressAnimation = element.animate(
          { transform: 'scale(0.97)' },
          { delay: 80, duration: 240, fill: 'forwards' },
        )
      hold.start(delay, () => {
        end()
        if (isCovered(element)) return
        swallowNextClick()
        vibrateShort()
        run(element, start)
      })
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > 18) end()
    },
    pointerup: end,
    pointercancel: end, // the list scrolls
    contextmenu(event: PointerEvent) {
      event.preventDefault()
      if (['touch', 'pen'].includes(event.pointerType)) return // Android sends it during a long press
      end()
      run(event.currentTarget as HTMLElement, { x: event.clientX, y: event.clientY })
    },
  }
}
