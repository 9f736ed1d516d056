import { onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { describeError } from '@/platform/log'
import { useAppEvent } from '@/shell/events'
import { onPageStale } from '@/shell/pages'
import { useLoader } from '@/utils/async/loader'
import type { Deck } from '../deck/deck'

/** The text's code points, cut at 30. */
export function welcomeLetters(text: unknown): string[] {
  const letters = typeof text === 'string' ? [...text] : []
  return letters.length > 30 ? [...letters.slice(0, 30), '…'] : letters
}

/** The current doll's greeting, typed letter by letter. */
export function createWelcome(deck: Deck) {
  const typed = ref('')
  const typing = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined

  function reset() {
    clearInterval(timer)
    typed.value = ''
    typing.value = false
  }

  function type(letters: string[]) {
    reset()
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) typed.value = letters.join('')
    else if (letters.length) {
      typing.value = true
      let count = 0
      timer = setInterval(() => {
        typed.value += letters[count++]
        if (count === letters.length) {
          clearInterval(timer)
          typing.value = false
        }
      }, 80)
    }
  }

  const welcome = useLoader((agentId: string) => api.agent.generateWelcomeWord(agentId), {
    onData: ({ data }) => type(welcomeLetters(data)),
    onError: error => console.warn('[home] no welcome word', describeError(error)),
  })

  function load() {
    reset()
    const agentId = deck.current?.agentId
    if (agentId) void welcome.load(agentId)
    else welcome.cancel()
  }

  watch(() => deck.current?.agentId, load, { immediate: true })
  useAppEvent('locale-change', load)
  onPageStale(load)
  onScopeDispose(reset)
  return proxyRefs({ typed, typing })
}
