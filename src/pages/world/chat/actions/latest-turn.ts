import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { shortageOf } from '../turns/allowance'
import type { Chat } from '../chat'
import { isFinal, latestReply, latestUserMessage, type ChatMessageRecord } from '../messages/message'
import type { WholeReply } from '../turns/reply-turn'
import { quotedWireText } from '../turns/text-turn'

/** Second thoughts: another answer, other words, or nothing said. */
export function createLatestTurn(
  chat: Pick<
    Chat,
    | 'agentId'
    | 'list'
    | 'session'
    | 'textTurn'
    | 'replyTurn'
    | 'playback'
    | 'trial'
    | 'quota'
    | 'composer'
    | 'messageActions'
    | 'selection'
    | 'replyVersions'
  >,
) {
  /** A new answer was asked for and is on its way. */
  const regenerating = ref(false)
  const userMessage = computed<ChatMessageRecord | undefined>(() => latestUserMessage(chat.list.messages))
  const reply = computed<ChatMessageRecord | undefined>(() => latestReply(chat.list.messages))
  const canAsk = computed<boolean>(() => !regenerating.value && !!userMessage.value && !chat.quota.isClosed)

  /** The answer that has a refresh button beside it. */
  const refreshable = computed<ChatMessageRecord | undefined>(() =>
    canAsk.value && !chat.replyTurn.isAnswering && reply.value && isFinal(reply.value)
      ? reply.value
      : undefined,
  )

  function refreshLatestReply() {
    const text = userMessage.value?.text.trim()
    if (!canAsk.value) return
    if (text) void requestRegenerate('refresh', text)
    else showToast(t('chat.nothingToRefresh'))
  }

  /** The last exchange gives way to the same or other words and the answer to them; a refusal brings it back. */
  async function requestRegenerate(mode: 'refresh' | 'edit', text: string) {
    const { list, playback, quota, replyTurn, session, textTurn } = chat
    const { quote } = userMessage.value!
    const replaced = list.messages.slice(list.messages.indexOf(userMessage.value!))
    playback.stopPlayback()
    textTurn.hideRiskNotice()
    list.hide(replaced)
    const said = list.pushMessage({ role: 'me', type: 'text', text, quote })
    const answer = textTurn.pushReply({ pending: true })
    list.scrollToBottom()
    regenerating.value = true
    try {
      const data = await ask(mode, quotedWireText(text, quote))
      if (data.sessionId) session.sessionId = data.sessionId
      list.removeMessage(...replaced)
      if (replaced.includes(textTurn.pendingTurn!)) textTurn.clearPendingTurn()
      if (!replyTurn.showWholeReply(answer, data))
        Object.assign(answer, { type: 'text', text: t('chat.replyEmpty'), isError: true, pending: false })
      void chat.replyVersions.loadRegenHistory()
    } catch (error) {
      list.removeMessage(said, answer)
      list.restore(replaced)
      const shortage = shortageOf(error)
      if (shortage) quota.runOut(shortage)
      else showToast(failureText(error, t('chat.regenerateFailed')))
    }
    regenerating.value = false
    void quota.fetchQuota()
  }

  async function ask(mode: 'refresh' | 'edit', text: string): Promise<WholeReply & { sessionId?: string }> {
    const { agentId, session, trial } = chat
    const sessionId = session.sessionId || undefined
    return (await api.appChat.regenerate({ agentId, sessionId, text, mode, trial: trial.trial })).data
  }

  // ---- other words ----

  const isEditing = ref(false)
  const editDraft = ref('')

  const canEditMessage = (message: ChatMessageRecord) =>
    canAsk.value && isFinal(message) && (message === reply.value || message === userMessage.value)

  /** Whichever of the two was pressed, the user's words are edited. */
  function openEditMessagePanel() {
    const text = userMessage.value?.text.trim()
    if (!text) return showToast(t('chat.nothingToEdit'))
    chat.messageActions.clearQuote()
    editDraft.value = text
    isEditing.value = true
  }

  function cancelEditMessage() {
    isEditing.value = false
  }

  function submitEditMessage() {
    const text = editDraft.value.trim()
    if (!text) return showToast(t('chat.emptyMessage'))
    const send = () => {
      if (!canAsk.value) return
      cancelEditMessage()
      void requestRegenerate('edit', text)
    }
    if (!chat.textTurn.careFor(text, send)) send()
  }

  // ---- nothing said ----

  const canRecallMessage = (message: ChatMessageRecord) =>
    !regenerating.value &&
    message.role === 'me' &&
    message.type === 'text' &&
    isFinal(message) &&
    !!message.text.trim()

  async function recallCurrentMessage(message: ChatMessageRecord) {
    chat.playback.stopPlayback()
    message.type = 'recall-tip'
    const isGone = await chat.selection.deleteStored([message]).catch(() => false)
    if (!isGone && message.historyIds?.length) showToast(t('chat.deletePartial'))
  }

  /** Takes the words back into the field. */
  function editRecalledMessage(tip: ChatMessageRecord) {
    chat.list.removeMessage(tip)
    chat.composer.draft = tip.text.trim()
    if (tip.quote) chat.messageActions.quote(tip.quote)
    else chat.composer.write()
  }

  return proxyRefs({
    regenerating,
    refreshable,
    refreshLatestReply,
    isEditing,
    editDraft,
    canEditMessage,
    openEditMessagePanel,
    cancelEditMessage,
    submitEditMessage,
    canRecallMessage,
    recallCurrentMessage,
    editRecalledMessage,
  })
}
