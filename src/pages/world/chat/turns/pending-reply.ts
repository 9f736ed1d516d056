import { proxyRefs, ref, shallowRef } from 'vue'
import { t } from '@/texts'
import { useTimer } from '@/utils/async/timer'
import type { ChatMessageRecord, MessageList } from '../messages/message'
import type { Preferences } from '../settings/preferences'
import type { Session } from './session'

interface Dependencies {
  list: MessageList
  session: Session
  preferences: Preferences
}

export type PendingReply = ReturnType<typeof createPendingReply>

/** The bubble that waits for the reply to the latest text. It becomes the reply, fails or is removed. */
export function createPendingReply({ list, session, preferences }: Dependencies) {
  const bubble = shallowRef<ChatMessageRecord>()
  const emptyReply = useTimer()
  /** The service blocked a reply. */
  const riskNotice = ref(false)
  const riskNoticeEnd = useTimer()

  /** Adds a reply bubble according to the user's preferences. */
  function pushReply(fields: Partial<ChatMessageRecord> = {}): ChatMessageRecord {
    const type = session.isSilent ? 'text' : 'voice'
    const showText = preferences.receiveMode === 'text'
    return list.pushMessage({ role: 'assistant', type, text: '', showText, ...fields })
  }

  /** Adds the bubble below a new text, in place of an earlier one that is still pending. */
  function add() {
    hideRiskNotice()
    remove()
    bubble.value = pushReply({ pending: true })
  }

  /** Returns the bubble, which stops being pending. */
  function take(): ChatMessageRecord | undefined {
    const reply = bubble.value
    bubble.value = undefined
    if (reply) reply.pending = false
    return reply
  }

  /** Makes a withdrawn or failed reply's bubble pending again, unless a newer one is pending. */
  function waitAgain(reply: ChatMessageRecord) {
    if (bubble.value) return list.removeMessage(reply)
    Object.assign(reply, { pending: true, isError: false, text: '' })
    bubble.value = reply
  }

  function remove() {
    emptyReply.cancel()
    const reply = take()
    if (reply) list.removeMessage(reply)
  }

  function fail(reason: string) {
    emptyReply.cancel()
    const reply = take()
    if (reply) failReply(reply, reason)
  }

  /** Also for a reply that is not pending here. */
  function failReply(reply: ChatMessageRecord, reason = '') {
    const text = t(reason ? 'chat.replyFailedReason' : 'chat.replyFailed', { reason })
    Object.assign(reply, { type: 'text', text, isError: true, pending: false })
    void list.follow()
  }

  /** Call when the service has blocked the reply. */
  function block() {
    remove()
    riskNotice.value = true
    riskNoticeEnd.start(3400, hideRiskNotice)
  }

  function hideRiskNotice() {
    riskNotice.value = false
  }

  return proxyRefs({
    bubble,
    riskNotice,
    pushReply,
    add,
    take,
    waitAgain,
    remove,
    fail,
    failReply,
    block,
    hideRiskNotice,
    /** Call when a reply has ended without content: another one may still begin. */
    failSoon: () => emptyReply.start(1500, () => fail(t('chat.replyEmpty'))),
    cancelFailure: emptyReply.cancel,
  })
}
