import { vibrateShort } from '@/platform/vibration'
import { swallowNextClick } from '@/shell/drag'
import { useTimer } from '@/utils/async/timer'

/**
 * Runs when a finger has rested on an element for so many ms; `v-on` takes the listeners that it gives. The element
 * gives way under the finger, and the release is no tap, wherever it happens.
 */
export function useLongPress(run: (element: HTMLElement) => void, delay = 380) {
  const hold = useTimer()
  let start = { x: 0, y: 0 }
  let sinking: Animation | undefined

  function end() {
    hold.cancel()
    sinking?.reverse()
    sinking = undefined
  }

  return {
    pointerdown({ isPrimary, button, clientX, clientY, currentTarget }: PointerEvent) {
      end()
      if (!isPrimary || button) return
      start = { x: clientX, y: clientY }
      const element = currentTarget as HTMLElement
      if (!matchMedia('(prefers-reduced-motion: reduce)').matches)
        sinking = element.animate(
          { transform: 'scale(0.97)' },
          { delay: 80, duration: 240, fill: 'forwards' },
        )
      hold.start(delay, () => {
        end()
        if (element.closest('[inert]')) return // something has covered it meanwhile
        swallowNextClick()
        vibrateShort()
        run(element)
      })
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > 18) end()
    },
    pointerup: end,
    pointercancel: end, // the list scrolls
    contextmenu: (event: Event) => event.preventDefault(),
  }
}
