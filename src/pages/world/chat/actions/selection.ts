import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { askConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { defaultAvatarUrl } from '@/utils/media/images'
import { stashSharePayload, type ChatShareMessage } from '@/features/conversation/share-stash'
import type { MessageList } from '../messages/message-list'
import type { Trial } from '../turns/trial'
import type { ChatHistory } from '../messages/history'
import type { DollConfig } from '../doll-config'
import type { Composer } from '../input/composer'
import type { ChatMessageRecord } from '../messages/message'

export const shareMaxCount = 20

interface Dependencies {
  agentId: string
  list: MessageList
  trial: Trial
  history: ChatHistory
  dollConfig: DollConfig
  composer: Composer
}

export type MessageSelection = ReturnType<typeof createSelection>

/** Selection mode, for deleting or sharing several messages. */
export function createSelection({ agentId, list, trial, history, dollConfig, composer }: Dependencies) {
  /** Undefined outside selection mode. */
  const purpose = ref<'delete' | 'share'>()
  const selectedIds = ref<readonly string[]>([])
  const selected = computed<ChatMessageRecord[]>(() =>
    list.messages.filter(({ id }) => selectedIds.value.includes(id)),
  )

  function enterSelectionMode(message: ChatMessageRecord, newPurpose: 'delete' | 'share') {
    purpose.value = newPurpose
    selectedIds.value = [message.id]
    composer.clearQuote()
    composer.cancelEditMessage()
  }

  function exitSelectionMode() {
    purpose.value = undefined
    selectedIds.value = []
  }

  function onMsgRowTap({ id, pending }: ChatMessageRecord) {
    if (!purpose.value || pending) return
    const others = selectedIds.value.filter(selected => selected !== id)
    if (others.length < selectedIds.value.length) selectedIds.value = others
    else if (purpose.value === 'share' && others.length >= shareMaxCount)
      showToast(t('chat.shareSelectMax', { max: shareMaxCount }))
    else selectedIds.value = [...others, id]
  }

  async function confirmDeleteSelected() {
    const messages = selected.value
    const content = t('chat.deleteConfirm', { count: messages.length })
    const question = { title: t('chat.deleteTitle'), content, confirmText: t('common.delete') }
    if (await askConfirm({ ...question, tone: 'danger' })) await deleteMessages(messages)
  }

  async function deleteMessages(messages: ChatMessageRecord[]) {
    list.hide(messages)
    exitSelectionMode()
    try {
      const isComplete = await deleteStored(messages)
      list.removeMessage(...messages)
      if (isComplete) showToast(t('chat.deleteSuccess'), { icon: 'success' })
      else showToast(t('chat.deletePartial'))
    } catch {
      list.restore(messages)
      showToast(t('chat.deleteFailedRestored'))
    }
  }

  /** Deletes the messages on the service; returns false when some of them may remain there. */
  async function deleteStored(messages: ChatMessageRecord[]): Promise<boolean> {
    if (trial.trial) return true // a trial has no history
    if (messages.some(message => !idsOf(message).length)) await history.resolveLiveHistoryIds()
    const ids = [...new Set(messages.flatMap(idsOf))]
    const isKnown = messages.every(message => idsOf(message).length || message.isError)
    if (!ids.length) return isKnown
    const { data } = await api.appChat.deleteHistory({ agentId, ids })
    return isKnown && (data?.deleted ?? ids.length) >= ids.length
  }

  function confirmShareSelected() {
    const messages = selected.value.filter(({ text, imageUrl }) => text.trim() || imageUrl)
    if (!messages.length) return showToast(t('chat.shareEmpty'))
    const { agentName } = dollConfig
    const agentAvatar = dollConfig.hasAgentAvatar ? dollConfig.avatar : defaultAvatarUrl()
    stashSharePayload({
      agentId,
      agentName,
      agentAvatar,
      trial: trial.trial,
      messages: messages.map(toShareMessage),
    })
    exitSelectionMode()
    void openPage('pages/world/foster/share/index', { agentId, agentName, agentAvatar })
  }

  return proxyRefs({
    purpose,
    selected,
    isMsgSelected: ({ id }: ChatMessageRecord) => selectedIds.value.includes(id),
    enterSelectionMode,
    exitSelectionMode,
    onMsgRowTap,
    confirmDeleteSelected,
    confirmShareSelected,
    deleteStored,
  })
}

const idsOf = (message: ChatMessageRecord) => message.historyIds ?? []

const toShareMessage = ({
  role,
  type,
  text,
  quote = '',
  imageUrl = '',
}: ChatMessageRecord): ChatShareMessage => ({ role: role!, type, text, quote, imageUrl })
