import { useSwipe } from '@vueuse/core'

/** Calls `onPull` after a pull down that began at the area's end, or at its top without scrolling it. */
export function usePullDown(area: Readonly<{ value: HTMLElement | null }>, onPull: () => unknown) {
  let start = { top: 0, isAtEnd: false }
  const { lengthX, lengthY } = useSwipe(() => area.value, {
    onSwipeStart() {
      const { scrollTop, scrollHeight, clientHeight } = area.value!
      start = { top: scrollTop, isAtEnd: scrollHeight - scrollTop - clientHeight <= 30 }
    },
    onSwipeEnd({ type }) {
      const down = -lengthY.value
      const top = area.value!.scrollTop
      const stayedAtTop = top <= 2 && Math.abs(top - start.top) <= 2
      const isPull = type === 'touchend' && down >= 54 && Math.abs(lengthX.value) <= down
      if (isPull && (start.isAtEnd || stayedAtTop)) onPull()
    },
  })
}
