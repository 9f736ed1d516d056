import { getCurrentScope, watch } from 'vue'
import { isCalling } from '@/features/call/current-call'
import type { Deliver } from '@/features/conversation/delivery'
import { wordsOf } from '@/features/conversation/stored-rows'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { parseTime } from '@/utils/format/time'
import type { ChatHistory, StoredExchange } from '../messages/history'
import {
  isFinal,
  latestExchangeOf,
  wireTextOf,
  type ChatMessageRecord,
  type MessageList,
} from '../messages/message'
import type { PendingReply } from './pending-reply'
import type { ReplyTurn } from './reply-turn'
import type { TextTurn } from './text-turn'

interface Dependencies {
  list: MessageList
  deliver: Deliver<ChatMessageRecord>
  history: ChatHistory
  pendingReply: PendingReply
  textTurn: TextTurn
  replyTurn: ReplyTurn
}

/** Pauses before each look at the history, in ms: the doll may still be answering. */
const pauses = [0, 2000, 4000, 8000]

export type Recovery = ReturnType<typeof createRecovery>

/** Finds out from the history what has become of the texts and the reply that a lost connection has interrupted. */
export function createRecovery({ list, deliver, history, pendingReply, textTurn, replyTurn }: Dependencies) {
  const scope = getCurrentScope()!

  /**
   * Returns a function that sends a text again. If the service may have it (`isSent`), it looks first, and shows the reply
   * if there is one.
   */
  const resendOf = (message: ChatMessageRecord, isSent: boolean) =>
    deliver<StoredExchange | undefined>(message, {
      isSent,
      canSend: textTurn.canSend,
      async send() {
        textTurn.sendText(wireTextOf(message))
        return undefined
      },
      find: () => history.findStored(message),
      onAnswer(stored, reply) {
        if (stored && !replyTurn.showWholeReply(reply, stored)) pendingReply.failReply(reply)
      },
      onFailure: error => showFailure(error, t('chat.sendFailed')),
    })

  /** The texts of this visit that have no reply, not even an earlier part of it. */
  const unansweredTexts = () =>
    list.messages.filter((message, index) => {
      const { role, type, historyIds, undelivered } = message
      const isText = role === 'me' && (type === 'text' || type === 'card') && !!wordsOf(message)
      const next = list.messages.at(index + 1)
      const isUnanswered = next?.role !== 'assistant' || (next.isInterrupted && !isFinal(next))
      return isText && isUnanswered && !historyIds && !undelivered
    })

  /** Shows what the service has of a reply, which stays interrupted as long as the doll may be answering. */
  function complete(
    reply: ChatMessageRecord,
    storedOf: (question: ChatMessageRecord) => StoredExchange | undefined,
  ) {
    const exchange = latestExchangeOf(list.messages.slice(0, list.messages.indexOf(reply) + 1))
    const stored = exchange.reply === reply ? storedOf(exchange.question!) : undefined
    if (stored && !replyTurn.showWholeReply(reply, stored)) return
    if (!stored && !isFinal(reply)) list.removeMessage(reply)
    reply.isInterrupted = false
    if (reply === pendingReply.bubble) pendingReply.take()
  }

  /** Call when the socket is back. */
  async function resume() {
    // A newer message may take over, or the socket go on with the reply.
    const isAwaited = (reply: ChatMessageRecord) => !!reply.isInterrupted && list.messages.includes(reply)
    const replies = list.messages.filter(isAwaited)
    if (!replies.length) return
    let texts = unansweredTexts()
    for (const ms of pauses) {
      await new Promise(resolve => setTimeout(resolve, ms))
      if (!scope.active || !(replies.some(isAwaited) || texts.length)) return
      const storedOf = await history.compare().catch(() => undefined)
      if (!storedOf) continue
      for (const text of texts) if (!storedOf(text)) text.resend = resendOf(text, true)
      texts = []
      for (const reply of replies.filter(isAwaited)) complete(reply, storedOf)
      if (!replies.some(isAwaited)) return catchUp()
    }
    if (replies.includes(pendingReply.bubble!)) pendingReply.fail('')
  }

  /** Call when the history is loaded: the page may have been left or reloaded before the doll answered. */
  function awaitStoredReply() {
    const { question, reply } = latestExchangeOf(list.messages)
    const isRecent = Date.now() - (parseTime(question?.createdAt) ?? 0) < 60_000
    if (!isRecent || reply) return
    pendingReply.waitAgain(pendingReply.pushReply({ isInterrupted: true }))
    void resume()
  }

  const isDue = () => replyTurn.isAnswering || isCalling() || list.all.some(({ pending }) => pending)
  watch(
    () => history.needsComparison && !isDue(),
    canCheck => canCheck && void catchUp(),
  )

  /** Call when the page is shown again. */
  async function catchUp() {
    await history.catchUp(isDue).catch(() => {}) // the next time it may succeed
    awaitStoredReply()
  }

  return {
    catchUp,
    resend: (...args: Parameters<typeof resendOf>) => resendOf(...args)(),
    resume,
    awaitStoredReply,
  }
}
