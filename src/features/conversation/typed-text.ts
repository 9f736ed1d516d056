import { useEventListener } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'

/** Holds the texts by user and conversation. */
const storageKey = 'typedTexts'
const readTexts = () => Object(readStorage(storageKey)) as Partial<Record<string, string>>
/** Makes the stored texts reactive. */
const changes = ref(0)

function writeText(key: string, text: string) {
  const { [key]: _, ...others } = readTexts()
  writeStorage(storageKey, text ? { ...others, [key]: text } : others)
  changes.value++
}

/**
 * The text in a conversation's field. It stays on the device until it is sent or the user signs out, also when it changes
 * after the page has closed. When the conversation gets another name, the text moves along.
 */
export function useTypedText(conversation: () => string) {
  const user = userStore.loginNumber()
  const key = computed(() => `${userStore.storageId()}:${conversation()}`)
  const text = computed({
    get: () => (changes.value, readTexts()[key.value] ?? ''),
    set: value => user === userStore.loginNumber() && writeText(key.value, value),
  })
  watch(
    key,
    (_, before) => {
      const typed = readTexts()[before]
      if (!typed) return
      writeText(before, '')
      text.value = typed
    },
    { flush: 'sync' },
  )
  useEventListener('storage', () => changes.value++) // another tab
  return text
}
