import { computed, nextTick, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { useAppEvent } from '@/shell/events'
import { goBack } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import type { PageQuery } from '@/shell/routes'
import { t } from '@/texts'
import {
  AppChatClient,
  type ChatClientState,
  type ReconnectInfo,
} from '@/features/conversation/app-chat-client'
import { useTimer } from '@/utils/async/timer'
import type { Chat } from '../chat'

export const shortText = (text: string, length = 30) =>
  text.length > length ? text.slice(0, length) + '...' : text

/** A failure of the line in words; empty when it says nothing. */
function formatConnectionError(error: any): string {
  if (!error || typeof error === 'string') return error || ''
  const code = error.code ?? error.statusCode
  if (code === 'SOCKET_OPEN_TIMEOUT') return t('chat.socketOpenTimeout')
  if (code === 'HELLO_TIMEOUT') return t('chat.helloTimeout')
  if (code === 'SEND_FAILED') return t('chat.sendFailed')
  const text = error.reason || error.message || error.detail?.message
  return text || (code ? `${t('chat.closeCode')} ${code}` : '')
}

/** The line to the service: the life of the page's one client, and its state in words. */
export function createSession(
  chat: Pick<
    Chat,
    | 'agentId'
    | 'list'
    | 'textTurn'
    | 'replyTurn'
    | 'trial'
    | 'history'
    | 'dollConfig'
    | 'composer'
    | 'quota'
    | 'preferences'
    | 'voiceInput'
    | 'backgroundMusic'
  >,
  options: PageQuery<'pages/world/chat/index'>,
) {
  const connState = ref<ChatClientState>('idle')
  const lastConnectionError = ref('')
  const reconnect = ref<{ attempt: number; maxAttempts: number }>()
  /** The service was asked for answers without sound. */
  const isSilent = ref(false)
  const leaving = useTimer()
  let firstMessage = (options.msg ?? '').slice(0, 280).trim()
  let client: AppChatClient | undefined

  function load() {
    if (!api.appChat.hasToken()) return leave(t('chat.loginRequired'))
    if (!chat.agentId) return leave(t('chat.missingAgent'))
    connect()
    void chat.history.requestNextHistorySession()
    void chat.backgroundMusic.load()
    if (!chat.trial.trial) void chat.dollConfig.fetchChatConfig()
  }

  function leave(reason: string) {
    showToast(reason)
    leaving.start(1200, () => void goBack())
  }

  function connect() {
    const { agentId, textTurn, replyTurn } = chat
    client = new AppChatClient({
      // Read whenever the line opens.
      get url() {
        const replyMode = isSilent.value ? 'text' : undefined
        return api.appChat.buildChatWsUrl(agentId, { trial: chat.trial.trial, replyMode })
      },
      onStateChange,
      onStt: chat.voiceInput.handleStt,
      onTtsStart: replyTurn.beginAssistantTurn,
      onTtsSentence: replyTurn.handleTtsSentenceClip,
      onTtsStop() {
        replyTurn.endAssistantTurn()
        void chat.quota.fetchQuota()
      },
      onAudioFrame: replyTurn.handleSentenceAudio,
      onRisk: textTurn.handleRisk,
      onMessage: message => message.type === 'trial' && chat.trial.handleTrialStatus(message),
      onError(error) {
        noteFailure(error)
        textTurn.failPendingTurn(formatConnectionError(error))
      },
      onClose: handleClose,
      onReconnectFailed() {
        textTurn.failPendingTurn(lastConnectionError.value)
        lastConnectionError.value ||= t('chat.unknownConnectionError')
        showToast(connectionUnavailableText())
      },
    })
    client.connect()
  }
  onScopeDispose(() => client?.close())

  // A wish for silence or sound reaches the service with a new line, as soon as nobody speaks.
  const canReopen = computed<boolean>(
    () => connState.value === 'ready' && !chat.textTurn.pendingTurn && !chat.replyTurn.isAnswering,
  )
  watch(
    () => canReopen.value && isSilent.value !== chat.preferences.muted,
    isDue => isDue && client?.connect(),
  )

  function noteFailure(error: unknown) {
    lastConnectionError.value = formatConnectionError(error) || lastConnectionError.value
  }

  function onStateChange(state: ChatClientState, info?: Partial<ReconnectInfo>) {
    connState.value = state
    reconnect.value = info?.reconnecting && { attempt: info.attempt!, maxAttempts: info.maxAttempts! }
    if (state === 'connecting') {
      isSilent.value = chat.preferences.muted
      // A line that died in silence is replaced without a close: what it owed does not come any more.
      chat.replyTurn.endAssistantTurn()
      chat.textTurn.failPendingTurn('')
    }
    if (state !== 'ready') return
    lastConnectionError.value = ''
    void sendFirstMessage()
  }

  /** A text that the page was opened with goes out as soon as somebody listens. */
  async function sendFirstMessage() {
    const text = firstMessage
    firstMessage = ''
    await nextTick()
    if (!text || chat.quota.isClosed) return
    chat.composer.draft = text
    chat.textTurn.sendDraft()
  }

  /** The service ends a talk for good with a reason "CODE: detail"; any other end is a failure of the line. */
  function handleClose(event: { reason?: string; message?: string }) {
    const [, code, detail] = /^([^:]*):?(.*)$/s
      .exec(event.reason || event.message || '')!
      .map(part => part.trim())
    chat.replyTurn.endAssistantTurn() // its rest does not come any more
    if (code === 'TRIAL_LIMIT') return chat.trial.markTrialEnded()
    if (code !== 'TILE_REQUIRED' && code !== 'TILE_EMPTY' && code !== 'QUOTA_LIMIT') {
      noteFailure(event)
      return chat.textTurn.failPendingTurn(formatConnectionError(event))
    }
    chat.textTurn.failPendingTurn(
      code === 'TILE_EMPTY' ? detail || t('chat.tileEmpty') : t('chat.quotaEmpty'),
    )
    lastConnectionError.value = ''
    client?.stopReconnect()
    chat.quota.runOut(code)
  }

  const statusClass = computed<'online' | 'connecting' | 'offline'>(() => {
    if (connState.value === 'ready') return chat.quota.chatBlocked ? 'offline' : 'online'
    return connState.value === 'connecting' || connState.value === 'idle' ? 'connecting' : 'offline'
  })

  const statusText = computed<string>(() => {
    const reason = lastConnectionError.value
    if (chat.quota.chatBlocked) return chat.quota.blockedText
    if (statusClass.value === 'online') return [t('chat.online'), options.status].filter(Boolean).join(' · ')
    if (statusClass.value === 'offline') return t(reason ? 'chat.connectionFailedShort' : 'chat.offline')
    if (reconnect.value) return reconnectingText()
    return reason ? t('chat.connectingWithReason', { reason: shortText(reason, 18) }) : t('chat.connecting')
  })

  const reconnectingText = () =>
    t('chat.reconnecting', { attempt: reconnect.value?.attempt, max: reconnect.value?.maxAttempts || '-' })

  /** Why nothing can be sent just now. */
  function connectionUnavailableText(): string {
    const reason = lastConnectionError.value
    if (reason) return t('chat.connectionFailedReason', { reason: shortText(reason) })
    if (reconnect.value) return reconnectingText()
    return t(statusClass.value === 'offline' ? 'chat.offline' : 'chat.connecting')
  }

  const canTapRetry = computed<boolean>(() => statusClass.value === 'offline' && !chat.quota.isClosed)

  /** Opens a line that was closed for good. */
  function resume() {
    if (chat.trial.trialEnded || client?.isReady) return
    lastConnectionError.value = ''
    client?.connect()
  }

  const revive = () => void client?.revive()
  addEventListener('online', revive)
  onScopeDispose(() => removeEventListener('online', revive))

  useAppEvent('call:subtitle', ({ agentId, text, role }) => {
    if (!text || agentId !== chat.agentId) return
    chat.list.pushMessage({ role, type: 'text', text, callSubtitle: true })
    void chat.list.follow()
  })

  /** The page is on screen (again). */
  function show() {
    if (!client) return
    client.revive()
    chat.quota.refresh()
  }

  return proxyRefs({
    connState,
    isSilent,
    statusClass,
    statusText,
    canTapRetry,
    load,
    show,
    revive,
    resume,
    connectionUnavailableText,
    sendText: (text: string) => client?.sendText(text),
    stopReconnect: () => client?.stopReconnect(),
    /** The conversation as other calls name it; empty while the line is down. */
    get sessionId() {
      return client?.isReady ? client.sessionId : ''
    },
    set sessionId(id: string) {
      if (client) client.sessionId = id
    },
  })
}
