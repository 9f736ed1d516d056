import { computed, proxyRefs, ref } from 'vue'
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
  lastExchange,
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

export type LatestTurn = ReturnType<typeof createLatestTurn>

/** The latest request for another reply, which may outlast its page. */
let lastRequest: Promise<unknown> | undefined

/** Regenerates, edits or recalls the latest turn. */
export function createLatestTurn({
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
  void lastRequest?.then(recovery.catchUp)
  const regenerating = ref(false)
  const turn = computed(() => lastExchange(list.messages))
  const canAsk = computed<boolean>(() => !regenerating.value && !!turn.value.question && !quota.isClosed)

  /** The reply that shows the refresh button. */
  const refreshable = computed<ChatMessageRecord | undefined>(() => {
    const { reply } = turn.value
    return canAsk.value && !replyTurn.isAnswering && reply && isFinal(reply) ? reply : undefined
  })
  /** The failed reply that shows the retry button. */
  const retryable = computed<ChatMessageRecord | undefined>(() =>
    canAsk.value && turn.value.reply?.isError ? turn.value.reply : undefined,
  )

  function refreshLatestReply() {
    if (!canAsk.value) return
    const { question, reply } = turn.value
    const text = wireTextOf(question!)
    if (text.trim()) void regenerate('refresh', text, reply ? [reply] : [])
    else showToast(t('chat.nothingToRefresh'))
  }

  /** Asks for another reply only if the service has the message without one. */
  async function retry() {
    const { question, reply } = turn.value
    if (!question || !reply || !textTurn.canSend()) return
    list.removeMessage(reply)
    // A trial has no history in which to look.
    await recovery.resend(question, !trial.trial || !!reply.isInterrupted)
    if (turn.value.question === question && turn.value.reply?.isError) refreshLatestReply()
  }

  /** Replaces these rows optimistically, and restores them when the request fails. */
  async function regenerate(
    mode: 'refresh' | 'edit',
    text: string,
    replaced: ChatMessageRecord[],
    edited?: Omit<ChatMessageRecord, 'id'>,
  ) {
    playback.stopPlayback()
    pendingReply.hideRiskNotice()
    list.hide(replaced)
    const added = edited ? [list.pushMessage(edited)] : []
    const answer = pendingReply.pushReply({ type: 'voice', pending: true })
    list.scrollToBottom()
    regenerating.value = true
    asked = added.at(0) ?? turn.value.question!
    try {
      const request = ask(mode, text, replaced.at(-1)?.text)
      lastRequest = request.catch(() => {})
      const data = await request
      if (data.sessionId) session.sessionId = data.sessionId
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
      if (edited) composer.startEdit(edited.text)
      const shortage = shortageOf(error)
      if (shortage) quota.handleShortage(shortage)
      else if (session.isInFront) showFailure(error, t('chat.regenerateFailed'))
    }
    regenerating.value = false
    void quota.fetchQuota()
  }

  let asked: ChatMessageRecord
  /** `before` is the text of the old reply, which the service still has when it has not carried out the request. */
  const ask = sendOnce({
    async send(mode: 'refresh' | 'edit', text: string, _before?: string): Promise<Reply> {
      const sessionId = session.sessionId || undefined
      return (await api.appChat.regenerate({ agentId, sessionId, text, mode, trial: trial.trial })).data
    },
    async find(_mode, _text, before) {
      const stored = await history.findReply(asked)
      return stored?.replyText === before ? undefined : stored
    },
  })

  // ---- edit ----

  /** The service may lack a message whose reply failed, and would replace the exchange before it. */
  const canEdit = computed<boolean>(
    () => canAsk.value && !turn.value.reply?.isError && !turn.value.reply?.isInterrupted,
  )
  const canEditMessage = (message: ChatMessageRecord) =>
    canEdit.value && isFinal(message) && Object.values(turn.value).includes(message)

  /** The message in the edit panel. */
  let target: ChatMessageRecord | undefined

  /** Always edits the user's message, even when the reply was pressed. */
  function openEditMessagePanel() {
    target = turn.value.question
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
      const { question, reply } = turn.value
      if (question !== target) {
        // More was said on another device, which the edit would delete.
        composer.draft = textAbove(text, composer.draft)
        return void composer.focusText()
      }
      const { quote } = question!
      const wireText = quotedWireText(text, quote)
      const edited = { role: 'me', type: 'text', text, quote, wireText } as const
      void regenerate('edit', wireText, reply ? [question!, reply] : [question!], edited)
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
