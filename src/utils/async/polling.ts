import { computed, onScopeDispose, proxyRefs, ref } from 'vue'
import { onPageHide, onPageShow } from '@/shell/pages'
import { useLoader } from './loader'
import { useTimer } from './timer'

interface PollingOptions<Data> {
  /** Milliseconds between a response and the next request. */
  interval: number
  /** Call `stop()` here once the awaited state has come. */
  onData: (data: Data) => void
  /** Polling goes on after a failure, unless this stops it. */
  onError?: (error: unknown) => void
  /** Sends nothing while the page is covered or the app is in the background, and asks at once on return. */
  pauseWhenHidden?: boolean
}

/** Repeats a request until `stop()` or the end of the surrounding component; a response after that is dropped. */
export function usePolling<Data>(
  request: () => Promise<Data>,
  { interval, onData, onError, pauseWhenHidden }: PollingOptions<Data>,
) {
  const active = ref(false)
  const timer = useTimer()
  let paused = false

  // Scheduled before the callback runs, so that its `stop()` or `start()` has the last word.
  const loader = useLoader(request, {
    onData(data) {
      timer.start(interval, poll)
      onData(data)
    },
    onError(error) {
      timer.start(interval, poll)
      onError?.(error)
    },
  })

  function poll() {
    timer.cancel()
    if (active.value && !paused && !loader.loading) void loader.load()
  }

  function stop() {
    active.value = false
    timer.cancel()
    loader.cancel()
  }
  onScopeDispose(stop)

  if (pauseWhenHidden) {
    onPageHide(() => (paused = true))
    onPageShow(() => {
      if (!paused) return
      paused = false
      poll()
    })
  }

  return proxyRefs({
    active: computed(() => active.value),
    stop,
    /** Replaces a running poll. The first request goes out at once, or after `delay` ms. */
    start(delay = 0) {
      stop()
      active.value = true
      if (delay) timer.start(delay, poll)
      else poll()
    },
  })
}
