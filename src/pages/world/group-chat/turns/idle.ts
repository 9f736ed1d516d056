import { useIntervalFn } from '@vueuse/core'
import { computed, proxyRefs, ref } from 'vue'
import { padTwo } from '@/utils/format/time'

/** Seconds without a message from the user until the room pauses. */
const idleLimit = 300

export type Idle = ReturnType<typeof createIdle>

/** Counts down to the pause, only while the page is in front. The last second waits for a running recording. */
export function createIdle(isInFront: () => boolean, isRecording: () => boolean) {
  const remaining = ref(idleLimit)
  const isPaused = computed(() => !remaining.value)
  const ticker = useIntervalFn(tick, 1000, { immediate: false })

  function tick() {
    if (remaining.value > 1 || !isRecording()) remaining.value--
    if (isPaused.value) ticker.pause()
  }

  function start() {
    if (isInFront() && !isPaused.value) ticker.resume()
  }

  function reset() {
    remaining.value = idleLimit
    start()
  }

  return proxyRefs({
    isPaused,
    isUrgent: computed(() => !isPaused.value && remaining.value < 60),
    /** "0:59" */
    timeLeft: computed(() => `${Math.floor(remaining.value / 60)}:${padTwo(remaining.value % 60)}`),
    silentSeconds: computed(() => idleLimit - remaining.value),
    start,
    stop: ticker.pause,
    reset,
  })
}
