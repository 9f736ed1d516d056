import { useTimer } from '@/utils/async/timer'

const doubleTapMs = 280

/** Tells a tap from a double tap on the same target: a tap waits until no second one can follow. */
export function useTaps(onTap: (key: string) => void, onDoubleTap: (key: string) => void) {
  const timer = useTimer()
  let waiting: string | undefined

  function cancel() {
    timer.cancel()
    waiting = undefined
  }

  function tap(key: string) {
    if (key === waiting) {
      cancel()
      return onDoubleTap(key)
    }
    waiting = key
    timer.start(doubleTapMs, () => {
      cancel()
      onTap(key)
    })
  }

  return { tap, cancel }
}
