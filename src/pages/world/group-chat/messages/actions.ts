import { computed, proxyRefs, ref, shallowReactive } from 'vue'
import { api } from '@/api'
import type { Id } from '@/api/call'
import { isEndpointMissing } from '@/api/errors'
import { readForChange } from '@/api/login'
import type { GroupTurnReply } from '@/api/modules/groupChat'
import { deleteRows } from '@/features/conversation/selection'
import { textAbove } from '@/features/conversation/typed-text'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { sendOnce } from '@/utils/async/write'
import type { Composer } from '../turns/composer'
import type { Quota } from '../turns/quota'
import { fetchLatest, type GroupHistory } from './history'
import { contentOf, isSelectable, toIds, type GroupChatMessage, type MessageList } from './message'
import type { Playback } from './playback'

interface Dependencies {
  sessionId: string
  list: MessageList
  history: GroupHistory
  composer: Composer
  playback: Playback
  quota: Quota
}

const failureKeys = {
  recall: { failed: 'groupChat.recallFailed', unsupported: 'groupChat.recallUnsupported' },
  regenerate: { failed: 'groupChat.regenerateFailed', unsupported: 'groupChat.regenerateUnsupported' },
  delete: { failed: 'chat.deleteFailedRestored', unsupported: 'groupChat.deleteUnsupported' },
}
type Action = keyof typeof failureKeys

export type Actions = ReturnType<typeof createActions>

/** Recall, regenerate and delete. Each shows at once and is undone when its request fails. */
export function createActions({ sessionId, list, history, composer, playback, quota }: Dependencies) {
  const recalling = ref(false)
  const regenerating = ref(false)
  const deleting = ref(false)
  /** The service lacks these routes; they are not offered again on this visit. */
  const unsupported = shallowReactive(new Set<Action>())
  const isAvailable = (action: Action) => !unsupported.has(action) && !composer.sending && !recalling.value

  function report(action: Action, error: unknown) {
    const keys = failureKeys[action]
    if (!isEndpointMissing(error)) return showFailure(error, t(keys.failed))
    unsupported.add(action)
    showToast(t(keys.unsupported))
  }

  const hasTurn = async (id: Id) => (await fetchLatest(sessionId)).some(({ turnId }) => turnId === id)
  const recallTurn = sendOnce({
    send: async (turnId: Id) => !!(await api.groupChat.recall(sessionId, turnId)),
    find: async turnId => ((await hasTurn(turnId)) ? undefined : true),
  })

  const canRecallMessage = (message: GroupChatMessage) =>
    isAvailable('recall') &&
    !!(message.historyIds && message.turnId) &&
    message === list.messages.findLast(({ role }) => role === 'me')

  async function recallMessage(message: GroupChatMessage) {
    const isConfirmed = await askConfirm({
      title: t('groupChat.recallConfirmTitle'),
      content: t('groupChat.recallConfirmContent'),
      confirmText: t('chat.actionRecall'),
      tone: 'warning',
    })
    if (!isConfirmed) return
    // The service also deletes what the user has said since, perhaps on another device.
    const update = withLoading(t('common.pleaseWait'), readForChange(history.update))
    if (!(await succeeds(update, t('groupChat.recallFailed')))) return
    if (canRecallMessage(message)) await recall(message)
    else showToast(t('common.changedElsewhereTitle'))
  }

  const recall = exclusive(recalling, async (message: GroupChatMessage) => {
    const recalled = list.messages.slice(list.messages.indexOf(message))
    playback.stop()
    list.hide(recalled)
    const text = message.type === 'text' ? message.text.trim() : ''
    const tip = list.pushMessage({ role: 'system', type: 'recall-tip', text })
    try {
      await recallTurn(message.turnId!)
      list.removeMessage(...recalled)
    } catch (error) {
      list.removeMessage(tip)
      list.restore(recalled)
      list.scrollToBottom()
      report('recall', error)
    }
  })

  function editRecalled(tip: GroupChatMessage) {
    composer.draft = textAbove(tip.text, composer.draft)
    composer.inputMode = 'keyboard'
    list.removeMessage(tip)
  }

  const requestReply = sendOnce({
    async send({ historyIds }: GroupChatMessage): Promise<GroupTurnReply | undefined> {
      const request = { messageId: historyIds![0], ...playback.replyFields() }
      return (await api.groupChat.regenerate(sessionId, request)).data?.replies?.[0]
    },
    // The new reply may have another id.
    find: async ({ turnId, doll, text }) =>
      (await fetchLatest(sessionId)).find(
        item => item.turnId === turnId && String(item.agentId) === doll?.agentId && item.content !== text,
      ),
  })

  const canRegenerateMessage = (message: GroupChatMessage) =>
    isAvailable('regenerate') &&
    !regenerating.value &&
    !message.pending &&
    message.role === 'doll' &&
    message === list.messages.findLast(({ historyIds }) => historyIds)

  const regenerateMessage = exclusive(regenerating, async (message: GroupChatMessage) => {
    playback.stop()
    message.pending = true
    list.scrollToBottom()
    try {
      const reply = await requestReply(message)
      if (!reply) throw new Error('The response has no reply')
      const ids = { historyIds: toIds(reply) ?? message.historyIds, turnId: reply.turnId || message.turnId }
      Object.assign(message, contentOf(reply), ids)
      playback.enqueue([message])
    } catch (error) {
      quota.noteFailure(error)
      report('regenerate', error)
    }
    message.pending = false
    void quota.fetchQuota()
  })

  const canDeleteMessage = (message: GroupChatMessage) =>
    isAvailable('delete') &&
    !regenerating.value &&
    !deleting.value &&
    isSelectable(message) &&
    !!(message.historyIds || message.resend)

  const deleteMessages = exclusive(deleting, async (messages: GroupChatMessage[]) => {
    const ids = messages.flatMap(({ historyIds = [] }) => historyIds)
    if (messages.some(({ voice }) => voice && voice === playback.playing)) playback.stop()
    list.hide(messages)
    try {
      const request = (ids: Id[]) => api.groupChat.deleteMessages(sessionId, ids)
      const isComplete = !ids.length || (await deleteRows(ids, request))
      list.removeMessage(...messages)
      if (isComplete) showToast(t('chat.deleteSuccess'), { icon: 'success' })
      else showToast(t('chat.deletePartial'), { icon: 'error' })
    } catch (error) {
      list.restore(messages)
      report('delete', error)
    }
  })

  return proxyRefs({
    /** The latest turn is being recalled or regenerated. */
    isChangingTurn: computed(() => recalling.value || regenerating.value),
    canRecallMessage,
    recallMessage,
    editRecalled,
    canRegenerateMessage,
    regenerateMessage,
    canDeleteMessage,
    deleteMessages,
  })
}
