import { computed, getCurrentScope, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { WholeReply } from '@/api/modules/appChat'
import { textAbove } from '@/features/conversation/typed-text'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { sendOnce } from '@/utils/async/write'
import { shortageOf } from '../turns/allowance'
import type { PendingReply } from '../turns/pending-reply'
import type { Session } from '../turns/session'
import type { TextTurn } from '../turns/text-turn'
import type { ReplyTurn } from '../turns/reply-turn'
import type { Recovery } from '../turns/recovery'
import type { ChatHistory } from '../messages/history'
import type { Playback } from '../messages/playback'
import type { Trial } from '../turns/trial'
import type { Quota } from '../turns/quota'
import type { Composer } from '../input/composer'
import type { MessageSelection } from './selection'
import type { ReplyVersions } from './reply-versions'
import {
  isFinal,
  latestExchangeOf,
  wireTextOf,
  type ChatMessageRecord,
  type MessageList,
} from '../messages/message'
import { quotedWireText } from '../turns/text-turn'

interface Dependencies {
  agentId: string
  list: MessageList
  session: Session
  pendingReply: PendingReply
  textTurn: TextTurn
  replyTurn: ReplyTurn
  recovery: Recovery
  history: ChatHistory
  playback: Playback
  trial: Trial
  quota: Quota
  composer: Composer
  selection: MessageSelection
  replyVersions: ReplyVersions
}

type Reply = WholeReply & { sessionId?: string }

export type LatestExchange = ReturnType<typeof createLatestExchange>

/** The latest request for another reply, which may outlast its page. */
let lastRequest: Promise<unknown> | undefined

/** Regenerates, edits or recalls the latest exchange. */
export function createLatestExchange({
  agentId,
  list,
  session,
  pendingReply,
  textTurn,
  replyTurn,
  recovery,
  history,
  playback,
  trial,
  quota,
  composer,
  selection,
  replyVersions,
}: Dependencies) {
  const scope = getCurrentScope()!
  void lastRequest?.then(recovery.catchUp)
  const regenerating = ref(false)
  const exchange = computed(() => latestExchangeOf(list.messages))
  const canAsk = computed<boolean>(() => !regenerating.value && !!exchange.value.question && !quota.isClosed)

  /** The reply that shows the refresh button. */
  const refreshable = computed<ChatMessageRecord | undefined>(() => {
    const { reply } = exchange.value
    return canAsk.value && !replyTurn.isAnswering && reply && isFinal(reply) ? reply : undefined
  })
  /** The failed reply that shows the retry button. */
  const retryable = computed<ChatMessageRecord | undefined>(() =>
    canAsk.value && exchange.value.reply?.isError ? exchange.value.reply : undefined,
  )

  function refreshLatestReply() {
    if (!canAsk.value) return
    if (wireTextOf(exchange.value.question!).trim()) void regenerate()
    else showToast(t('chat.nothingToRefresh'))
  }

  /** Asks for another reply only if the service has the message without one. */
  async function retry() {
    const { question, reply } = exchange.value
    if (!question || !reply || !textTurn.canSend()) return
    list.place([question], reply) // below the replies to the messages before it
    list.removeMessage(reply)
    // A trial has no history in which to look.
    await recovery.resend(question, !trial.trial || !!reply.isInterrupted)
    if (exchange.value.question === question && exchange.value.reply?.isError) refreshLatestReply()
  }

  /** Replaces the replies, and the message by an edited one. A failure restores them. */
  async function regenerate(edited?: Omit<ChatMessageRecord, 'id'>) {
    const { question, replies } = exchange.value
    const replaced = edited ? [question!, ...replies] : replies
    const before = replies.map(({ text, isError }) => (isError ? '' : text)).join('')
    // The new reply may go into an earlier session, which is read again from now on, as are those below it.
    for (const { sessionId } of list.all.slice(list.all.indexOf(question!)))
      if (sessionId) session.sessionIds.add(sessionId)
    playback.stopPlayback()
    pendingReply.hideRiskNotice()
    list.hide(replaced)
    const added = edited ? [list.pushMessage(edited)] : []
    const answer = pendingReply.pushReply({ type: 'voice', pending: true })
    list.scrollToBottom()
    regenerating.value = true
    asked = added.at(0) ?? question!
    if (!edited) list.place([answer], replies.at(-1) ?? question)
    try {
      const request = ask(edited ? 'edit' : 'refresh', wireTextOf(asked), before)
      lastRequest = request.catch(() => {})
      const data = await request
      if (data.sessionId) session.setSessionId(data.sessionId)
      list.removeMessage(...replaced)
      if (replaced.includes(pendingReply.bubble!)) pendingReply.remove()
      if (replyTurn.showWholeReply(answer, data))
        // It stays a voice bubble; without audio the transcript is all there is.
        Object.assign(answer, { type: 'voice', showText: answer.showText || !answer.clips })
      else Object.assign(answer, { type: 'text', text: t('chat.replyEmpty'), isError: true, pending: false })
      void replyVersions.loadRegenHistory()
    } catch (error) {
      list.removeMessage(...added, answer)
      list.restore(replaced)
      if (edited && scope.active) composer.startEdit(edited.text)
      else if (edited) composer.draft = textAbove(edited.text, composer.draft)
      const shortage = shortageOf(error)
      if (shortage) quota.handleShortage(shortage)
      else if (session.isInFront) showFailure(error, t('chat.regenerateFailed'))
    }
    regenerating.value = false
    void quota.fetchQuota()
  }

  /** The message to answer. Not an argument of `ask`, which copies its arguments: the history looks for this record. */
  let asked: ChatMessageRecord
  /** `before` is the text of the old replies, which the service still has when it has not carried out the request. */
  const ask = sendOnce({
    async send(mode: 'refresh' | 'edit', text: string, _before: string): Promise<Reply> {
      const sessionId = session.sessionId() || undefined
      return (await api.appChat.regenerate({ agentId, sessionId, text, mode, trial: trial.trial })).data
    },
    async find(_mode, _text, before) {
      const stored = await history.findReply(asked)
      return before.startsWith(stored?.replyText ?? '') ? undefined : stored
    },
  })

  // ---- edit ----

  /** The service may lack a message whose reply failed, and would replace the exchange before it. */
  const canEdit = computed<boolean>(
    () => canAsk.value && !exchange.value.reply?.isError && !exchange.value.reply?.isInterrupted,
  )
  const canEditMessage = (message: ChatMessageRecord) =>
    canEdit.value && isFinal(message) && [exchange.value.question, exchange.value.reply].includes(message)

  /** The message in the edit panel. */
  let target: ChatMessageRecord | undefined

  /** Always edits the user's message, even when the reply was pressed. */
  function openEditMessagePanel() {
    target = exchange.value.question
    const text = target?.text.trim()
    if (!text) return showToast(t('chat.nothingToEdit'))
    composer.startEdit(text)
    void recovery.catchUp() // another device may have gone on
  }

  function submitEditMessage() {
    const text = composer.editDraft.trim()
    if (!text) return showToast(t('chat.emptyMessage'))
    const send = () => {
      if (!canEdit.value) return
      composer.cancelEditMessage()
      const { question } = exchange.value
      if (question !== target) {
        // More was said on another device, which the edit would delete.
        composer.draft = textAbove(text, composer.draft)
        return void composer.focusText()
      }
      const { quote } = question!
      // With `historyIds` it does not count as a text that the service lacks, which would return to the field.
      const more = { wireText: quotedWireText(text, quote), historyIds: [] }
      void regenerate({ role: 'me', type: 'text', text, quote, ...more })
    }
    if (!textTurn.careNotice.openFor(text, send)) send()
  }

  // ---- recall ----

  const canRecallMessage = (message: ChatMessageRecord) =>
    !regenerating.value &&
    message.role === 'me' &&
    message.type === 'text' &&
    isFinal(message) &&
    !!message.text.trim()

  async function recallCurrentMessage(message: ChatMessageRecord) {
    playback.stopPlayback()
    message.type = 'recall-tip'
    const hasFailed = await selection.deleteStored([message]).then(
      isDeleted => !isDeleted && !!message.historyIds?.length,
      () => true,
    )
    if (hasFailed) showToast(t('chat.deletePartial'), { icon: 'error' })
  }

  /** Puts the recalled text back into the draft, above what is typed. */
  function editRecalledMessage(tip: ChatMessageRecord) {
    list.removeMessage(tip)
    composer.draft = textAbove(tip.text.trim(), composer.draft)
    if (tip.quote) composer.quote(tip.quote)
    else void composer.focusText()
  }

  return proxyRefs({
    regenerating,
    refreshable,
    retryable,
    refreshLatestReply,
    retry,
    canEditMessage,
    openEditMessagePanel,
    submitEditMessage,
    canRecallMessage,
    recallCurrentMessage,
    editRecalledMessage,
  })
}
