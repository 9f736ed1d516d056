import { computed, nextTick, proxyRefs, ref, shallowRef } from 'vue'
import type { Chat } from '../chat'
import type { Mode } from '../settings/preferences'

/** What the user is writing, or whether to speak instead. */
export function createComposer(chat: Pick<Chat, 'trial' | 'preferences'>) {
  const chosen = ref<Mode>()
  /** As preferred, until the user chooses; a stranger's doll is only written to. */
  const inputMode = computed<Mode>({
    get: () => (chat.trial.trial ? 'text' : (chosen.value ?? chat.preferences.sendMode)),
    set: mode => (chosen.value = mode),
  })
  /** The field; the screen hands it over. */
  const field = shallowRef<{ focus(): void } | null>(null)

  /** Lets the user go on in writing. */
  async function write() {
    inputMode.value = 'text'
    await nextTick()
    field.value?.focus()
  }

  return proxyRefs({ draft: ref(''), inputMode, field, write })
}
