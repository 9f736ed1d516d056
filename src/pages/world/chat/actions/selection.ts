import { proxyRefs } from 'vue'
import { api } from '@/api'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { defaultAvatarUrl } from '@/utils/media/images'
import {
  askDeleteMessages,
  deleteRows,
  useSelection,
  type SelectionPurpose,
} from '@/features/conversation/selection'
import { stashSharePayload, type ChatShareMessage } from '@/features/conversation/share-stash'
import type { Trial } from '../turns/trial'
import type { ChatHistory } from '../messages/history'
import type { DollConfig } from '../doll-config'
import type { Composer } from '../input/composer'
import type { ChatMessageRecord, MessageList } from '../messages/message'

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
  const selection = useSelection(
    () => list.messages,
    ({ pending }) => !pending,
  )
  const { selected, exitSelectionMode } = selection

  function enterSelectionMode(message: ChatMessageRecord, purpose: SelectionPurpose) {
    selection.enterSelectionMode(message, purpose)
    composer.clearQuote()
    composer.cancelEditMessage()
  }

  async function confirmDeleteSelected() {
    const messages = selected.value
    if (await askDeleteMessages(messages.length)) await deleteMessages(messages)
  }

  async function deleteMessages(messages: ChatMessageRecord[]) {
    list.hide(messages)
    exitSelectionMode()
    try {
      const isComplete = await deleteStored(messages)
      list.removeMessage(...messages)
      if (isComplete) showToast(t('chat.deleteSuccess'), { icon: 'success' })
      else showToast(t('chat.deletePartial'), { icon: 'error' })
    } catch {
      list.restore(messages)
      showToast(t('chat.deleteFailedRestored'), { icon: 'error' })
    }
  }

  /** Deletes the messages on the service; returns false when some of them may remain there. */
  async function deleteStored(messages: ChatMessageRecord[]): Promise<boolean> {
    if (trial.trial) return true // a trial has no history
    const stored = messages.filter(message => !message.isError && (!message.resend || idsOf(message).length))
    if (stored.some(message => !idsOf(message).length)) await history.resolveLiveHistoryIds()
    const ids = [...new Set(stored.flatMap(idsOf))]
    const isKnown = stored.every(message => idsOf(message).length)
    if (!ids.length) return isKnown
    return (await deleteRows(ids, ids => api.appChat.deleteHistory({ agentId, ids }))) && isKnown
  }

  function confirmShareSelected() {
    const messages = selected.value.filter(({ text, imageUrl }) => text.trim() || imageUrl)
    if (!messages.length) return showToast(t('chat.shareEmpty'))
    const { agentName } = dollConfig
    const agentAvatar = dollConfig.hasAgentAvatar ? dollConfig.avatar : defaultAvatarUrl()
    stashSharePayload({
      kind: 'doll',
      id: agentId,
      agentName,
      agentAvatar,
      messages: messages.map(toShareMessage),
    })
    exitSelectionMode()
    void openPage('pages/world/foster/share/index', { agentId, agentName, agentAvatar })
  }

  return proxyRefs({
    ...selection,
    enterSelectionMode,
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
