import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { askConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { defaultAvatarUrl } from '@/utils/media/images'
import { stashSharePayload, type ChatShareMessage } from '@/features/conversation/share-stash'
import type { Chat } from '../chat'
import { mapHistoryRecord } from '../messages/history-records'
import type { ChatMessageRecord } from '../messages/message'
import { pairStoredRows } from '../messages/stored-rows'

export const shareMaxCount = 20

/** Several messages at once: to delete them, or to make a picture of them. */
export function createSelection(
  chat: Pick<
    Chat,
    'agentId' | 'list' | 'session' | 'trial' | 'history' | 'dollConfig' | 'messageActions' | 'latestTurn'
  >,
) {
  /** What the messages are chosen for; absent while none are. */
  const purpose = ref<'delete' | 'share'>()
  const selectedIds = ref<readonly string[]>([])
  const selected = computed<ChatMessageRecord[]>(() =>
    chat.list.messages.filter(({ id }) => selectedIds.value.includes(id)),
  )

  function enterSelectionMode(message: ChatMessageRecord, forWhat: 'delete' | 'share') {
    purpose.value = forWhat
    selectedIds.value = [message.id]
    chat.messageActions.clearQuote()
    chat.latestTurn.cancelEditMessage()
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
    const wish = { title: t('chat.deleteTitle'), content, confirmText: t('common.delete') }
    if (await askConfirm({ ...wish, tone: 'danger' })) await deleteMessages(messages)
  }

  async function deleteMessages(messages: ChatMessageRecord[]) {
    chat.list.hide(messages)
    exitSelectionMode()
    try {
      const isComplete = await deleteStored(messages)
      chat.list.removeMessage(...messages)
      if (isComplete) showToast(t('chat.deleteSuccess'), { icon: 'success' })
      else showToast(t('chat.deletePartial'))
    } catch {
      chat.list.restore(messages)
      showToast(t('chat.deleteFailedRestored'))
    }
  }

  /** Deletes what the service keeps of these messages; false when some of it may come back. */
  async function deleteStored(messages: ChatMessageRecord[]): Promise<boolean> {
    const { agentId, trial } = chat
    if (trial.trial) return true // nothing is kept
    if (messages.some(message => !idsOf(message).length)) await resolveLiveHistoryIds()
    const ids = [...new Set(messages.flatMap(idsOf))]
    const isKnown = messages.every(message => idsOf(message).length || message.isError)
    if (!ids.length) return isKnown
    const { data } = await api.appChat.deleteHistory({ agentId, ids })
    return isKnown && !(data?.deleted < ids.length)
  }

  /** The service alone knows the ids of what was said on this page. */
  async function resolveLiveHistoryIds() {
    const { sessionId } = chat.session
    if (!sessionId) return
    const rows = await chat.history.fetchSession(sessionId).catch(() => [])
    pairStoredRows(
      chat.list.all,
      rows.map(row => mapHistoryRecord(row, '')),
    )
  }

  function confirmShareSelected() {
    const messages = selected.value.filter(({ text, imageUrl }) => text.trim() || imageUrl)
    if (!messages.length) return showToast(t('chat.shareEmpty'))
    const { agentId, dollConfig } = chat
    const { agentName } = dollConfig
    const agentAvatar = dollConfig.hasAgentAvatar ? dollConfig.avatar : defaultAvatarUrl()
    const { trial } = chat.trial
    stashSharePayload({ agentId, agentName, agentAvatar, trial, messages: messages.map(toShareMessage) })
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
