import { getCurrentScope } from 'vue'
import { inBackground } from '@/api/login'
import { parseTime } from '@/utils/format/time'
import type { ChatHistory } from '../messages/history'
import { latestTurn, type ChatMessageRecord, type MessageList } from '../messages/message'
import type { ReplyTurn } from './reply-turn'
import type { TextTurn } from './text-turn'

interface Dependencies {
  list: MessageList
  history: ChatHistory
  textTurn: TextTurn
  replyTurn: ReplyTurn
}

/** Pauses before each look at the history, in ms: the doll may still be answering. */
const pauses = [0, 2000, 4000, 8000]

export type Recovery = ReturnType<typeof createRecovery>

/** Completes a reply that a lost connection has interrupted, from what the service has stored meanwhile. */
export function createRecovery({ list, history, textTurn, replyTurn }: Dependencies) {
  const scope = getCurrentScope()!

  /** What the service has of this turn. A stored reply is shown. */
  async function complete(question: ChatMessageRecord, reply: ChatMessageRecord) {
    try {
      const stored = await history.findStored(question)
      if (!stored) return 'missing'
      if (!list.messages.includes(reply) || !replyTurn.showWholeReply(reply, stored)) return 'unanswered'
      if (reply === textTurn.pendingTurn) textTurn.takePendingTurn()
      return 'complete'
    } catch {
      return 'unknown'
    }
  }

  /** Call when the socket is back. */
  async function resume() {
    const reply = list.messages.findLast(({ isInterrupted }) => isInterrupted)
    if (!reply) return
    for (const ms of pauses) {
      await new Promise(resolve => setTimeout(resolve, ms))
      const at = list.messages.indexOf(reply)
      // A newer message may have taken over, or the socket goes on with the reply.
      if (!scope.active || !reply.isInterrupted || at < 0) return
      const { question } = latestTurn(list.messages.slice(0, at + 1))
      const outcome = question ? await inBackground(() => complete(question, reply)) : 'missing'
      if (outcome === 'complete') return
      if (outcome === 'missing') break
    }
    if (reply === textTurn.pendingTurn) textTurn.failPendingTurn('')
  }

  /** Call when the history is loaded: the page may have been left or reloaded before the doll answered. */
  function awaitStoredReply() {
    const { question, reply } = latestTurn(list.messages)
    const isRecent = Date.now() - (parseTime(question?.createdAt) ?? 0) < 60_000
    if (!isRecent || reply) return
    textTurn.waitAgain(textTurn.pushReply({ isInterrupted: true }))
    void resume()
  }

  return { complete, resume, awaitStoredReply }
}
