import { proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { RegenVersion } from '@/api/modules/appChat'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import type { Session } from '../turns/session'
import type { Trial } from '../turns/trial'
import type { Playback } from '../messages/playback'
import { isFinal, latestExchangeOf, type ChatMessageRecord, type MessageList } from '../messages/message'

interface Dependencies {
  agentId: string
  list: MessageList
  session: Session
  trial: Trial
  playback: Playback
}

export type ReplyVersions = ReturnType<typeof createReplyVersions>

/** The service keeps every version of a regenerated reply; the user can restore an earlier one. */
export function createReplyVersions({ agentId, list, session, trial, playback }: Dependencies) {
  const showRegenHistory = ref(false)
  const regenHistorySelecting = ref(false)
  /** The reply to replace. */
  const target = shallowRef<ChatMessageRecord>()

  async function loadRegenHistory() {
    const message = latestExchangeOf(list.messages).reply
    if (trial.trial || !message || !isFinal(message)) return
    const versions = await api.appChat.regenerateHistory({ agentId, sessionId: session.sessionId() }).then(
      reply => reply.data?.versions,
      () => undefined, // the chat works without them
    )
    if (message === latestExchangeOf(list.messages).reply) message.regenVersions = versions
  }

  const canPickVersion = (message: ChatMessageRecord) =>
    message === latestExchangeOf(list.messages).reply &&
    isFinal(message) &&
    !!message.regenVersions?.some(version => !version.current)

  function openRegenHistory(message: ChatMessageRecord) {
    target.value = message
    showRegenHistory.value = true
  }

  const selectRegenVersion = exclusive(regenHistorySelecting, async ({ text }: RegenVersion) => {
    try {
      const { data } = await api.appChat.regenerateSelect({ agentId, sessionId: session.sessionId(), text })
      playback.stopPlayback()
      Object.assign(target.value!, { type: 'text', text: data.replyText || text, regenerated: false })
      showRegenHistory.value = false
      showToast(t('chat.historyReplaceSuccess'), { icon: 'success' })
      list.scrollToBottom({ animated: true })
      void loadRegenHistory()
    } catch (error) {
      showFailure(error, t('chat.historyReplaceFailed'))
    }
  })

  return proxyRefs({
    showRegenHistory,
    regenHistorySelecting,
    target,
    loadRegenHistory,
    canPickVersion,
    openRegenHistory,
    selectRegenVersion,
  })
}
