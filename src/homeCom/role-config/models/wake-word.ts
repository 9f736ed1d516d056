import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { AgentConfigRecord } from '@/api/modules/agent'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { isOn } from '@/utils/format/values'

/** At least four syllables in lower-case Latin letters. */
export const isValidWakeWord = (word: string): boolean => /^[a-z]+(\s+[a-z]+){3,}$/.test(word.trim())

export function createWakeWord() {
  const enabled = ref(false)
  const word = ref('')

  async function request(typed: string) {
    const { data } = await api.agent.optimizeWakeWord(typed.trim())
    if (!data) throw new Error('The response has no wake word')
    return { typed, optimized: data }
  }
  const optimization = useLoader(request, {
    onData({ typed, optimized }) {
      if (word.value !== typed) return // the user has typed on
      word.value = optimized
      showToast(t('roleConfig.wakeWordOptimized'))
    },
    onError: error => showFailure(error, t('roleConfig.wakeWordOptimizeFailed')),
  })

  return proxyRefs({
    enabled,
    word,
    needsOptimizing: computed(() => Boolean(word.value.trim()) && !isValidWakeWord(word.value)),
    optimizing: computed(() => optimization.loading),
    optimize: () => optimization.load(word.value),
    check() {
      if (!enabled.value || isValidWakeWord(word.value)) return true
      return t(word.value ? 'roleConfig.wakeWordInvalid' : 'roleConfig.wakeWordRequired')
    },
    load(record: AgentConfigRecord) {
      enabled.value = isOn(record.enableWakeWord)
      word.value = record.wakeWord ?? ''
    },
    fields: () => ({ enableWakeWord: enabled.value, wakeWord: enabled.value ? word.value : '' }),
  })
}
