import { computed, proxyRefs, ref } from 'vue'
import type { Chat } from './chat'
import type { Mode } from './preferences'

/** What the user is writing, or whether to speak instead. */
export function createComposer(chat: Pick<Chat, 'trial' | 'preferences'>) {
  const chosen = ref<Mode>()
  /** As preferred, until the user chooses; a stranger's doll is only written to. */
  const inputMode = computed<Mode>({
    get: () => (chat.trial.trial ? 'text' : (chosen.value ?? chat.preferences.sendMode)),
    set: mode => (chosen.value = mode),
  })
  return proxyRefs({ draft: ref(''), inputMode })
}
