import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { WholeReply } from '@/api/modules/appChat'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { shortageOf } from '../turns/allowance'
import type { Session } from '../turns/session'
import type { TextTurn } from '../turns/text-turn'
import type { ReplyTurn } from '../turns/reply-turn'
import type { Playback } from '../messages/playback'
import type { Trial } from '../turns/trial'
import type { Quota } from '../turns/quota'
import type { Composer } from '../input/composer'
import type { MessageSelection } from './selection'
import type { ReplyVersions } from './reply-versions'
import {
  isFinal,
  latestReply,
  latestUserMessage,
  type ChatMessageRecord,
  type MessageList,
} from '../messages/message'
import { quotedWireText } from '../turns/text-turn'

interface Dependencies {
  agentId: string
  list: MessageList
  session: Session
  textTurn: TextTurn
  replyTurn: ReplyTurn
  playback: Playback
  trial: Trial
  quota: Quota
  composer: Composer
  selection: MessageSelection
  replyVersions: ReplyVersions
}

export type LatestTurn = ReturnType<typeof createLatestTurn>

/** Regenerates, edits or recalls the latest turn. */
export function createLatestTurn({
  agentId,
  list,
  session,
  textTurn,
  replyTurn,
  playback,
  trial,
  quota,
  composer,
  selection,
  replyVersions,
}: Dependencies) {
  const regenerating = ref(false)
  const userMessage = computed<ChatMessageRecord | undefined>(() => latestUserMessage(list.messages))
  const reply = computed<ChatMessageRecord | undefined>(() => latestReply(list.messages))
  const canAsk = computed<boolean>(() => !regenerating.value && !!userMessage.value && !quota.isClosed)

  /** The reply that shows the refresh button. */
  const refreshable = computed<ChatMessageRecord | undefined>(() =>
    canAsk.value && !replyTurn.isAnswering && reply.value && isFinal(reply.value) ? reply.value : undefined,
  )

  function refreshLatestReply() {
    const text = userMessage.value?.text.trim()
    if (!canAsk.value) return
    if (text) void requestRegenerate('refresh', text)
    else showToast(t('chat.nothingToRefresh'))
  }

  /**
   * Regenerating applies to the last turn that the service knows and turns it into a text. So a message that may
   * never have arrived, or a card, is sent again instead.
   */
  function retry(failed: ChatMessageRecord) {
    const text = failed.unansweredText ?? (userMessage.value?.card && userMessage.value.wireText)
    if (!text) return refreshLatestReply()
    if (!textTurn.canSend()) return
    list.removeMessage(failed)
    textTurn.sendText(text)
  }

  /** Replaces the latest turn optimistically and restores it when the request fails. */
  async function requestRegenerate(mode: 'refresh' | 'edit', text: string) {
    const { quote } = userMessage.value!
    const replaced = list.messages.slice(list.messages.indexOf(userMessage.value!))
    playback.stopPlayback()
    textTurn.hideRiskNotice()
    list.hide(replaced)
    const question = list.pushMessage({ role: 'me', type: 'text', text, quote })
    const answer = textTurn.pushReply({ type: 'voice', pending: true })
    list.scrollToBottom()
    regenerating.value = true
    try {
      const data = await ask(mode, quotedWireText(text, quote))
      if (data.sessionId) session.sessionId = data.sessionId
      list.removeMessage(...replaced)
      if (replaced.includes(textTurn.pendingTurn!)) textTurn.clearPendingTurn()
      if (replyTurn.showWholeReply(answer, data))
        // It stays a voice bubble; without audio the transcript is all there is.
        Object.assign(answer, { type: 'voice', showText: answer.showText || !answer.clips })
      else Object.assign(answer, { type: 'text', text: t('chat.replyEmpty'), isError: true, pending: false })
      void replyVersions.loadRegenHistory()
    } catch (error) {
      list.removeMessage(question, answer)
      list.restore(replaced)
      const shortage = shortageOf(error)
      if (shortage) quota.handleShortage(shortage)
      else showFailure(error, t('chat.regenerateFailed'))
    }
    regenerating.value = false
    void quota.fetchQuota()
  }

  async function ask(mode: 'refresh' | 'edit', text: string): Promise<WholeReply & { sessionId?: string }> {
    const sessionId = session.sessionId || undefined
    return (await api.appChat.regenerate({ agentId, sessionId, text, mode, trial: trial.trial })).data
  }

  // ---- edit ----

  const canEditMessage = (message: ChatMessageRecord) =>
    canAsk.value && isFinal(message) && (message === reply.value || message === userMessage.value)

  /** Always edits the user's message, even when the reply was pressed. */
  function openEditMessagePanel() {
    const text = userMessage.value?.text.trim()
    if (!text) return showToast(t('chat.nothingToEdit'))
    composer.startEdit(text)
  }

  function submitEditMessage() {
    const text = composer.editDraft.trim()
    if (!text) return showToast(t('chat.emptyMessage'))
    const send = () => {
      if (!canAsk.value) return
      composer.cancelEditMessage()
      void requestRegenerate('edit', text)
    }
    if (!textTurn.showCareNoticeFor(text, send)) send()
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
    const isDeleted = await selection.deleteStored([message]).catch(() => false)
    if (!isDeleted && message.historyIds?.length) showToast(t('chat.deletePartial'))
  }

  /** Puts the recalled text back into the draft. */
  function editRecalledMessage(tip: ChatMessageRecord) {
    list.removeMessage(tip)
    composer.draft = tip.text.trim()
    if (tip.quote) composer.quote(tip.quote)
    else void composer.focusText()
  }

  return proxyRefs({
    regenerating,
    refreshable,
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
