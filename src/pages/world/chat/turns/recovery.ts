import { getCurrentScope } from 'vue'
import { inBackground } from '@/api/login'
import { exclusive } from '@/utils/async/exclusive'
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
  const resume = exclusive(async () => {
    const { question, reply } = latestTurn(list.messages)
    if (!question || !reply?.isInterrupted) return
    for (const ms of pauses) {
      await new Promise(resolve => setTimeout(resolve, ms))
      // A newer message may have taken over, or the socket goes on with the reply.
      if (!scope.active || !reply.isInterrupted || latestTurn(list.messages).reply !== reply) return
      const outcome = await inBackground(() => complete(question, reply))
      if (outcome === 'complete') return
      if (outcome === 'missing') break
    }
    if (reply === textTurn.pendingTurn) textTurn.failPendingTurn('')
  })

  return { complete, resume }
}
