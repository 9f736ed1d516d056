import { proxyRefs, ref, shallowRef } from 'vue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { ChatServerMessage } from '@/features/conversation/app-chat-client'
import { detectCrisisText } from '@/features/conversation/crisis-text'
import { useTimer } from '@/utils/async/timer'
import type { MessageList } from '../messages/message-list'
import type { Session } from './session'
import type { Composer } from '../input/composer'
import type { Quota } from './quota'
import type { Preferences } from '../settings/preferences'
import { latestUserMessage, type ChatMessageRecord } from '../messages/message'

/** The service gets the words that a message answers to in a line of their own in front of it. */
export const quotedWireText = (text: string, quote?: string) =>
  quote ? `${t('chat.quotePrefix', { text: quote })}\n${text}` : text

interface Dependencies {
  list: MessageList
  session: Session
  composer: Composer
  quota: Quota
  preferences: Preferences
}

export type TextTurn = ReturnType<typeof createTextTurn>

/** What the user says, and the bubble that waits for the answer. */
export function createTextTurn({ list, session, composer, quota, preferences }: Dependencies) {
  const pendingTurn = shallowRef<ChatMessageRecord>()
  /** An answer was refused: nothing of it stands in the conversation. */
  const riskNotice = ref(false)
  const careNotice = ref(false)
  /** What waits until the care notice was read. */
  let afterCare = () => {}
  const emptyReply = useTimer()
  const riskNoticeEnd = useTimer()

  /** Sends the draft; words of self-harm are met with care first. */
  function sendDraft({ cared = false } = {}) {
    const text = composer.draft.trim()
    if (!text || !canSend()) return
    if (!cared && careFor(text, () => sendDraft({ cared: true }))) return
    const quote = composer.quotedText
    list.pushMessage({ role: 'me', type: 'text', text, quote })
    composer.draft = ''
    composer.clearQuote()
    ask(quotedWireText(text, quote))
  }

  /** True when the text speaks of self-harm: the care notice opens, and its button goes on with `then`. */
  function careFor(text: string, then = () => {}): boolean {
    careNotice.value = detectCrisisText(text)
    afterCare = then
    return careNotice.value
  }

  /** Tells the user why not, where that is not to be seen. */
  function canSend(): boolean {
    if (quota.isClosed) return false
    if (session.connState === 'ready') return true
    showToast(session.connectionUnavailableText())
    session.revive()
    return false
  }

  /** The bubble waits before the text leaves, so that a text that cannot leave fails it. */
  function ask(text: string) {
    hideRiskNotice()
    clearPendingTurn()
    pendingTurn.value = pushReply({ pending: true, unansweredText: text })
    list.scrollToBottom()
    session.sendText(text)
  }

  /** A bubble for what the doll says, in the form that the user likes. */
  function pushReply(fields: Partial<ChatMessageRecord> = {}): ChatMessageRecord {
    const type = session.isSilent ? 'text' : 'voice'
    const showText = preferences.receiveMode === 'text'
    return list.pushMessage({ role: 'assistant', type, text: '', showText, ...fields })
  }

  /** The answer begins: its bubble waits no longer. */
  function takePendingTurn(): ChatMessageRecord | undefined {
    const record = pendingTurn.value
    pendingTurn.value = undefined
    if (record) record.pending = false
    return record
  }

  /** The bubble of a withdrawn answer waits for the next one, unless a newer bubble does. */
  function waitAgain(record: ChatMessageRecord) {
    if (pendingTurn.value) return list.removeMessage(record)
    record.pending = true
    pendingTurn.value = record
  }

  function clearPendingTurn() {
    emptyReply.cancel()
    const record = takePendingTurn()
    if (record) list.removeMessage(record)
  }

  function failPendingTurn(reason: string) {
    emptyReply.cancel()
    const record = takePendingTurn()
    if (!record) return
    const text = t(reason ? 'chat.replyFailedReason' : 'chat.replyFailed', { reason })
    Object.assign(record, { type: 'text', text, isError: true })
    void list.follow()
  }

  /** The answer ended without a word for the bubble that waited for it. */
  const scheduleEmptyReplyFailure = () => emptyReply.start(1500, () => failPendingTurn(t('chat.replyEmpty')))

  function handleReplyStart() {
    emptyReply.cancel()
    if (pendingTurn.value) pendingTurn.value.unansweredText = undefined
  }

  function handleRisk({ scope, action }: ChatServerMessage) {
    if (scope === 'user' && action === 'undelivered') {
      const message = latestUserMessage(list.messages)
      if (message) message.undelivered = true
    }
    if (scope === 'agent' && action === 'failed') {
      clearPendingTurn()
      riskNotice.value = true
      riskNoticeEnd.start(3400, hideRiskNotice)
    }
  }

  function hideRiskNotice() {
    riskNotice.value = false
  }

  return proxyRefs({
    pendingTurn,
    riskNotice,
    careNotice,
    canSend,
    sendDraft,
    careFor,
    goOnAfterCare: () => afterCare(),
    ask,
    pushReply,
    hideRiskNotice,
    takePendingTurn,
    waitAgain,
    clearPendingTurn,
    failPendingTurn,
    scheduleEmptyReplyFailure,
    handleReplyStart,
    handleRisk,
  })
}
