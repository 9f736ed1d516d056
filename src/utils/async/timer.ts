import { getCurrentScope, onScopeDispose, ref } from 'vue'

/** A single timeout: starting it again replaces the pending one, and it is cleared with the surrounding scope. */
export function useTimer() {
  const scope = getCurrentScope()!
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => clearTimeout(timer)
  onScopeDispose(cancel)
  return {
    cancel,
    start(delay: number, run: () => void) {
      cancel()
      if (scope.active) timer = setTimeout(run, delay)
    },
  }
}

/** Counts whole seconds down to 0; stays correct while the app is in the background. */
export function useCountdown() {
  const seconds = ref(0)
  const timer = useTimer()
  let end = 0
  function tick() {
    seconds.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
    if (seconds.value) timer.start(1000, tick)
    else timer.cancel()
  }
  return {
    seconds,
    /** 0 stops it. */
    start(from: number) {
      end = Date.now() + from * 1000
      tick()
    },
  }
}
