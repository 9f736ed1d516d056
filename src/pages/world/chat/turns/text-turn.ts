import { proxyRefs, ref, shallowRef } from 'vue'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { ChatServerMessage } from '@/features/conversation/app-chat-client'
import { useCareNotice } from '@/features/conversation/care-notice'
import { textAbove } from '@/features/conversation/typed-text'
import { useTimer } from '@/utils/async/timer'
import type { Session } from './session'
import type { Composer } from '../input/composer'
import type { Quota } from './quota'
import type { Preferences } from '../settings/preferences'
import { latestUserMessage, type ChatMessageRecord, type MessageList } from '../messages/message'

/** A quote is sent as the first line of the message. */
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

/** Sends the user's text and manages the pending reply bubble. */
export function createTextTurn({ list, session, composer, quota, preferences }: Dependencies) {
  const pendingTurn = shallowRef<ChatMessageRecord>()
  /** The service blocked a reply. */
  const riskNotice = ref(false)
  const careNotice = useCareNotice()
  const emptyReply = useTimer()
  const riskNoticeEnd = useTimer()

  function sendDraft() {
    say(composer.draft.trim(), { quote: composer.quotedText, onSent: composer.clearQuote })
  }

  /** Shows and sends a text of the user. One about self-harm opens the care notice first. */
  function say(text: string, { quote = '', onSent = () => {} } = {}) {
    if (!text || !canSend()) return
    const { draft } = composer
    const rest = draft.trim() === text ? '' : draft
    function send() {
      if (!canSend()) return
      const wireText = quotedWireText(text, quote)
      list.pushMessage({ role: 'me', type: 'text', text, quote, wireText })
      composer.draft = rest
      onSent()
      sendText(wireText)
    }
    if (careNotice.openFor(text, send))
      composer.draft = textAbove(text, rest) // the app may end before the answer
    else send()
  }

  /** Shows a toast and tries to reconnect when the socket is not ready, or asks for the login that it needs. */
  function canSend(): boolean {
    if (quota.isClosed) return false
    if (session.connState === 'ready') return true
    if (!session.needsLogin) showToast(session.connectionUnavailableText())
    void session.resume()
    return false
  }

  /** The pending bubble is added first, so that a failed send can mark it. */
  function sendText(text: string) {
    hideRiskNotice()
    clearPendingTurn()
    pendingTurn.value = pushReply({ pending: true })
    list.scrollToBottom()
    session.sendText(text)
  }

  /** Adds a reply bubble according to the user's preferences. */
  function pushReply(fields: Partial<ChatMessageRecord> = {}): ChatMessageRecord {
    const type = session.isSilent ? 'text' : 'voice'
    const showText = preferences.receiveMode === 'text'
    return list.pushMessage({ role: 'assistant', type, text: '', showText, ...fields })
  }

  /** Returns the pending bubble, which stops being pending. */
  function takePendingTurn(): ChatMessageRecord | undefined {
    const record = pendingTurn.value
    pendingTurn.value = undefined
    if (record) record.pending = false
    return record
  }

  /** Makes a withdrawn or failed reply's bubble pending again, unless a newer one is pending. */
  function waitAgain(record: ChatMessageRecord) {
    if (pendingTurn.value) return list.removeMessage(record)
    Object.assign(record, { pending: true, isError: false, text: '' })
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
    if (record) failReply(record, reason)
  }

  function failReply(record: ChatMessageRecord, reason = '') {
    const text = t(reason ? 'chat.replyFailedReason' : 'chat.replyFailed', { reason })
    Object.assign(record, { type: 'text', text, isError: true, pending: false })
    void list.follow()
  }

  /** Called when a reply ended without content. */
  const scheduleEmptyReplyFailure = () => emptyReply.start(1500, () => failPendingTurn(t('chat.replyEmpty')))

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
    say,
    sendText,
    pushReply,
    hideRiskNotice,
    takePendingTurn,
    waitAgain,
    clearPendingTurn,
    failPendingTurn,
    failReply,
    scheduleEmptyReplyFailure,
    cancelEmptyReplyFailure: emptyReply.cancel,
    handleRisk,
  })
}
