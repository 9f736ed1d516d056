import { clamp } from '@vueuse/core'
import { proxyRefs, ref } from 'vue'
import { splitAtMarkup } from '@/features/story/markup/grammar'
import { useTimer } from '@/utils/async/timer'

export type Typewriter = ReturnType<typeof createTypewriter>

/** For the speeds 1 to 5. */
const typeSpeedFactors = [2, 1.5, 1, 0.7, 0.5]

/** Milliseconds for each character: a long text is typed faster, within bounds. */
function typeBaseDelay(length: number, speed: number): number {
  const scaled = (ms: number) => Math.round(ms * (typeSpeedFactors[speed - 1] ?? 1))
  return clamp(scaled(14_400 / length), scaled(18), scaled(38))
}

const pauseAfter = (step: string) => (/^[。！？!?…\n]$/.test(step) ? 3 : /^[，、；;：:,]$/.test(step) ? 2 : 1)

/** Reveals one message. Only what reads `typed` is rendered again for a character. */
export function createTypewriter(speed: () => number) {
  /** The key of the message that is being typed. */
  const key = ref<string>()
  const typed = ref('')
  const timer = useTimer()

  function stop() {
    timer.cancel()
    key.value = undefined
  }

  function start(messageKey: string, text: string) {
    const steps = splitAtMarkup(text)
    const { length } = [...text]
    function type(index: number) {
      if (index >= steps.length - 1) return stop()
      typed.value += steps[index]
      timer.start(typeBaseDelay(length, speed()) * pauseAfter(steps[index]), () => type(index + 1))
    }
    key.value = messageKey
    typed.value = ''
    timer.start(90, () => type(0))
  }

  return proxyRefs({ key, typed, start, stop })
}
