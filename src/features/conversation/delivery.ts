import { inject } from 'vue'
import { pageKey } from '@/shell/pages'
import { t } from '@/texts'
import { sendOnce } from '@/utils/async/write'
import type { MessageListOf } from './message-list'
import type { StoredMessage } from './stored-rows'

interface Delivery<Message, Answer> {
  /** Asked before each attempt. */
  canSend?: () => boolean
  send: () => Promise<Answer>
  /** Looks for the message and its answer after a lost response; undefined if the service lacks the message. */
  find: () => Promise<Answer | undefined>
  /** The message was sent before, perhaps in vain. */
  isSent?: boolean
  /** Receives the pending bubble below the message, which is removed if it remains pending. */
  onAnswer: (answer: Answer, reply: Message) => void
  onFailure: (error: unknown) => void
}

export type Deliver<Message extends StoredMessage & { id: string }> = ReturnType<
  typeof createDelivery<Message>
>

/**
 * Prepares the sending of the user's messages. It returns the attempt, which marks the message by `resend` after a
 * failure, so that it can be sent again. What is sent moves to the end, as it does on the service.
 *
 * The calling page then asks before it closes on an unsent recording or picture that could still be sent.
 */
export function createDelivery<Message extends StoredMessage & { id: string }>(
  list: MessageListOf<Message>,
  quota: { fetchQuota: () => unknown; isUsedUpFor: (type: string) => boolean },
  pushReply: () => Message,
) {
  /** A text is not lost, because it returns to the field. */
  const isLostOnLeaving = ({ type, resend }: StoredMessage) =>
    (type === 'voice' || type === 'image') && !!resend && !quota.isUsedUpFor(type)
  inject(pageKey, undefined)?.works.push({
    isUnsaved: () => list.messages.some(isLostOnLeaving),
    question: () => ({
      title: t('chat.unsentTitle'),
      content: t('chat.unsentContent'),
      cancelText: t('story.leaveSoftStay'),
      confirmText: t('story.leaveSoftOut'),
    }),
  })

  return <Answer>(
    message: Message,
    { canSend = () => true, send, find, isSent, onAnswer, onFailure }: Delivery<Message, Answer>,
  ) => {
    let reply: Message
    const memory = {
      read: () => (isSent ? [] : undefined),
      keep: () => (isSent = true),
      forget: () => (isSent = false),
    }
    const write = sendOnce({
      send() {
        list.place([message, reply])
        list.scrollToBottom()
        return send()
      },
      find,
      memory,
    })

    return async function attempt(): Promise<void> {
      message.resend = attempt
      if (!canSend()) return
      message.resend = undefined
      reply = pushReply()
      list.place([reply], message)
      try {
        onAnswer(await write(), reply)
      } catch (error) {
        message.resend = attempt
        onFailure(error)
      }
      if (reply.pending) list.removeMessage(reply)
      void quota.fetchQuota()
    }
  }
}
