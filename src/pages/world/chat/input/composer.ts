import { computed, nextTick, proxyRefs, ref, shallowRef, watch } from 'vue'
import { useChatDraft } from '@/features/conversation/typed-text'
import type { Session } from '../turns/session'
import type { Trial } from '../turns/trial'
import type { ChatHistory } from '../messages/history'
import { shortText, type MessageList } from '../messages/message'
import type { Mode, Preferences } from '../settings/preferences'

interface Dependencies {
  agentId: string
  list: MessageList
  history: ChatHistory
  session: Session
  trial: Trial
  preferences: Preferences
}

export type Composer = ReturnType<typeof createComposer>

/** The state of the input area: mode, draft, quote and edit panel. */
export function createComposer({ agentId, list, history, session, trial, preferences }: Dependencies) {
  const draft = useChatDraft(
    () => `${trial.trial ? 'trial' : 'chat'}:${agentId}`,
    list,
    // A trial has no history. When it has connected, the page before it knows what has arrived.
    () => (trial.trial ? session.connState === 'ready' : history.isLoaded),
  )
  const chosen = ref<Mode>()
  watch(draft, text => text.trim() && (chosen.value = 'text'), { immediate: true })
  /** Follows the preference until the user switches; a trial is text only. */
  const inputMode = computed<Mode>({
    get: () => (trial.trial ? 'text' : (chosen.value ?? preferences.sendMode)),
    set: mode => (chosen.value = mode),
  })
  /** Set by the input area. */
  const field = shallowRef<{ focus(): void } | null>(null)

  async function focusText() {
    inputMode.value = 'text'
    await nextTick()
    field.value?.focus()
  }

  function setDefaultMode(mode: Mode) {
    preferences.setSendMode(mode)
    inputMode.value = mode
  }

  /** The text that the next message quotes. */
  const quotedText = ref('')
  const isEditing = ref(false)
  const editDraft = ref('')

  /** A quote is sent as the first line of the message, so it must not contain line breaks. */
  function quote(text: string) {
    cancelEditMessage()
    quotedText.value = shortText(text.trim().replace(/\s*\n\s*/g, ' '), 120)
    void focusText()
  }

  function clearQuote() {
    quotedText.value = ''
  }

  function startEdit(text: string) {
    clearQuote()
    editDraft.value = text
    isEditing.value = true
  }

  function cancelEditMessage() {
    isEditing.value = false
  }

  return proxyRefs({
    draft,
    inputMode,
    field,
    focusText,
    setDefaultMode,
    quotedText,
    quote,
    clearQuote,
    isEditing,
    editDraft,
    startEdit,
    cancelEditMessage,
  })
}
