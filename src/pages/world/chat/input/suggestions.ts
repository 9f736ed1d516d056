/*
 * Offers up to three replies, either after a quiet period or when the user asks for them. A
 * watcher restarts the idle timer whenever the draft, the input mode or the readiness of the chat
 * changes. When the timer ends, or at once through `toggleQuickReply`, the loader asks the service
 * and shows what it finds. `resetSuggestIdle` is the common way back: it drops a running request,
 * hides the panel and starts waiting again.
 */
import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { texts } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { useTimer } from '@/utils/async/timer'
import type { Session } from '../turns/session'
import type { Trial } from '../turns/trial'
import type { Quota } from '../turns/quota'
import type { VoiceInput } from './voice-input'
import type { MessageSelection } from '../actions/selection'
import type { Composer } from './composer'
import type { TextTurn } from '../turns/text-turn'
import type { ReplyTurn } from '../turns/reply-turn'
import { isFinal, type MessageList } from '../messages/message'

const idleTime = 45_000

interface Dependencies {
  agentId: string
  list: MessageList
  session: Session
  trial: Trial
  quota: Quota
  voiceInput: VoiceInput
  selection: MessageSelection
  composer: Composer
  textTurn: TextTurn
  replyTurn: ReplyTurn
}

/** Reply suggestions, shown after an idle time or on demand. */
export function createSuggestions({
  agentId,
  list,
  session,
  trial,
  quota,
  voiceInput,
  selection,
  composer,
  textTurn,
  replyTurn,
}: Dependencies) {
  const suggestVisible = ref(false)
  const suggestItems = ref<string[]>([])
  const idle = useTimer()

  async function request() {
    const reply = await api.appChat
      .suggestions({ agentId, sessionId: session.sessionId(), trial: trial.trial })
      .catch(() => undefined)
    // Wrapping and flattening accepts a list as well as a single value: "a" becomes ["a"], and a
    // missing field becomes an empty list. Failures were turned into undefined above and end up
    // empty too.
    return [reply?.data?.suggestions ?? []]
      .flat()
      .map(text => String(text ?? '').trim())
      .filter(Boolean)
  }
  const loader = useLoader(request, {
    onData(found) {
      // An empty result is replaced by the built-in texts, so the panel is never opened without
      // content from the service or a fallback.
      suggestItems.value = (found.length ? found : texts('chat.suggestFallbacks')).slice(0, 3)
      suggestVisible.value = true
    },
  })

  /** The doll has replied and the user has not started a message. */
  const canSuggest = computed<boolean>(() => {
    const last = list.messages.at(-1)
    const isBusy = replyTurn.isAnswering || voiceInput.talk.isRecording || selection.purpose
    // Only a draft with visible characters counts, but an open edit panel or a quote also means
    // that the user is composing something.
    const isWriting = composer.draft.trim() || composer.isEditing || composer.quotedText
    const isOpen = session.isInFront && session.connState === 'ready' && !quota.isClosed
    return last?.role === 'assistant' && isFinal(last) && !isBusy && !isWriting && isOpen
  })

  // The load is cancelled before the panel is hidden, since a late result would show it again.
  function resetSuggestIdle() {
    loader.cancel()
    suggestVisible.value = false
    // Readiness is checked when the time is up. If it is missing, nothing is requested and the
    // timer isn't renewed here; the watcher starts it again on the next change.
    idle.start(idleTime, () => canSuggest.value && fetchSuggestions())
  }
  watch([canSuggest, () => composer.draft, () => composer.inputMode], resetSuggestIdle)

  async function fetchSuggestions({ atOnce = false } = {}) {
    // On demand the panel opens before the data is there, so the loading state is visible. After
    // the idle time it appears only with its content.
    if (atOnce) {
      suggestVisible.value = true
      list.scrollToBottom({ animated: true })
    }
    await loader.load()
  }

  function toggleQuickReply() {
    if (suggestVisible.value) return resetSuggestIdle()
    // Without this the idle timer could run out during the request and start another one.
    idle.cancel()
    void fetchSuggestions({ atOnce: true })
  }

  function sendSuggestion(text: string) {
    // The draft has to be set before `sendDraft`, which takes no text of its own. A suggestion
    // thus goes the same way as a typed message.
    resetSuggestIdle()
    composer.inputMode = 'text'
    composer.draft = text
    textTurn.sendDraft()
  }

  return proxyRefs({
    suggestVisible,
    suggestLoading: computed(() => loader.loading),
    suggestItems,
    resetSuggestIdle,
    fetchSuggestions,
    toggleQuickReply,
    sendSuggestion,
    onChatAreaTap() {
      // A tap with nothing open or loading leaves the idle timer running.
      if (suggestVisible.value || loader.loading) resetSuggestIdle()
    },
  })
}
