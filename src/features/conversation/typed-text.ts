import { useEventListener } from '@vueuse/core'
import { computed, effectScope, ref, watch } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'
import { userStore } from '@/store/user'
import type { StoredMessage } from './stored-rows'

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
    get() {
      void changes.value
      return readTexts()[key.value] ?? ''
    },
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

const isOwnText = ({ role, type }: StoredMessage) => role === 'me' && type === 'text'

/** Puts a text that is still to be sent above what is in the field. */
export const textAbove = (text: string, typed: string) => [text, typed].filter(Boolean).join('\n')

/**
 * `useTypedText` for a chat. The texts of an earlier visit that may not have reached the service are in the field from
 * when the history has loaded until it shows them.
 */
export function useChatDraft(
  conversation: () => string,
  list: { messages: readonly StoredMessage[] },
  isHistoryLoaded: () => boolean,
) {
  const draft = useTypedText(conversation)
  const undelivered = useTypedText(() => `${conversation()}:undelivered`)
  // A list that has outlived its page still shows them.
  const earlier = ref(list.messages.length ? '' : undelivered.value)
  // The page before this one may still learn that they have arrived.
  watch(undelivered, texts => texts || (earlier.value = ''))

  function isUndelivered({ resend, historyIds }: StoredMessage, at: number) {
    if (resend || historyIds) return !!resend
    const reply = list.messages.slice(at + 1).find(({ role }) => role !== 'me')
    return reply?.pending || (reply?.isInterrupted && reply.isError)
  }
  const readUndelivered = () =>
    list.messages.flatMap((row, at) => (isOwnText(row) && isUndelivered(row, at) ? row.text : [])).join('\n')
  // Detached, because a request may also fail after the page has closed.
  effectScope(true).run(() =>
    watch(
      () => textAbove(earlier.value, readUndelivered()),
      texts => (undelivered.value = texts),
      { immediate: true, flush: 'sync' },
    ),
  )

  const latestStored = () => list.messages.findLast(row => isOwnText(row) && row.historyIds)?.text
  /** What is in the field, until the user changes it. */
  let returned: { texts: string; typed: string } | undefined

  /** Shows the texts above what was typed, without those up to the latest that the service has. */
  function putBack(texts: string, typed: string) {
    const missing = `\n${texts}\n`.split(`\n${latestStored()}\n`).at(-1)!.trim()
    returned = { texts: missing, typed }
    draft.value = textAbove(missing, typed)
  }
  watch(
    [isHistoryLoaded, latestStored],
    ([isLoaded]) => {
      if (!isLoaded) return
      if (earlier.value) {
        putBack(earlier.value, draft.value)
        earlier.value = ''
      } else if (returned && draft.value === textAbove(returned.texts, returned.typed)) {
        putBack(returned.texts, returned.typed) // one of them has turned up in the history
      } else returned = undefined
    },
    { immediate: true },
  )
  return draft
}
