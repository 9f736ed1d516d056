import { useEventListener } from '@vueuse/core'
import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { requireLogin } from '@/api/login'
import { useAppEvent } from '@/shell/events'
import { useOnScreen } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import type { PageQuery } from '@/shell/routes'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import {
  AppChatClient,
  type ChatClientOptions,
  type ChatClientError,
  type ChatClientState,
  type ChatServerMessage,
  type ReconnectInfo,
} from '@/features/conversation/app-chat-client'
import { firstText } from '@/utils/format/values'
import { shortText } from '../messages/message'
import type { Trial } from './trial'
import type { Quota } from './quota'
import type { Preferences } from '../settings/preferences'

/** A connection error as text; empty when it has no details. */
function formatConnectionError(failure: unknown): string {
  if (!failure || typeof failure === 'string') return String(failure || '')
  const error = failure as ChatClientError & { statusCode?: number; errMsg?: string }
  const code = error.code ?? error.statusCode
  if (code === 'SOCKET_OPEN_TIMEOUT') return t('chat.socketOpenTimeout')
  if (code === 'HELLO_TIMEOUT') return t('chat.helloTimeout')
  if (code === 'SEND_FAILED') return t('chat.sendFailed')
  const detail = Object(error.detail) as Record<string, unknown>
  const text = firstText(error.reason, error.message, error.errMsg, detail.errMsg, detail.message)
  return text || (code ? `${t('chat.closeCode')} ${code}` : '')
}

interface SessionListener extends Pick<
  ChatClientOptions,
  'onStt' | 'onTtsStart' | 'onTtsSentence' | 'onTtsStop' | 'onAudioFrame' | 'onRisk'
> {
  onReady(): void
  /** The socket closed or was replaced: what is missing of a reply will not arrive over it. */
  onDisconnect(): void
  /** The service refused, or there will be no other connection. The reason is shown to the user and may be empty. */
  onFailure(reason: string): void
  /** A reply is awaited or streaming, so the socket must not be replaced now. */
  isBusy(): boolean
}

interface Dependencies {
  agentId: string
  options: PageQuery<'pages/world/chat/index'>
  trial: Trial
  quota: Quota
  preferences: Preferences
}

export type Session = ReturnType<typeof createSession>

/** The page's socket client and its status texts. */
export function createSession({ agentId, options, trial, quota, preferences }: Dependencies) {
  const connState = ref<ChatClientState>('idle')
  const lastConnectionError = ref('')
  const reconnecting = ref<{ attempt: number; maxAttempts: number }>()
  /** The socket was opened in text-only reply mode. */
  const isSilent = ref(false)
  const isInFront = computed(useOnScreen())
  /** The service's sessions of this visit. */
  const sessionIds = new Set<string>()
  let client: AppChatClient | undefined
  let listener: SessionListener

  function connect(events: SessionListener) {
    listener = events
    client = new AppChatClient({
      ...listener,
      url() {
        const replyMode = isSilent.value ? 'text' : undefined
        return api.appChat.buildChatWsUrl(agentId, { trial: trial.trial, replyMode })
      },
      onStateChange,
      onMessage: message => message.type === 'trial' && trial.handleTrialStatus(message),
      onError(error) {
        noteFailure(error)
        if ((error as Partial<ChatServerMessage>).type === 'error')
          listener.onFailure(formatConnectionError(error))
      },
      onClose: handleClose,
      onReconnectFailed() {
        lastConnectionError.value ||= t('chat.unknownConnectionError')
        if (isInFront.value) showToast(connectionUnavailableText())
      },
    })
    client.connect()
  }

  /** What is still to be sent when the page closes. */
  const unsent = new Set<Promise<unknown>>()
  function keepOpenFor(sending: Promise<unknown>) {
    unsent.add(sending)
    void sending.finally(() => unsent.delete(sending))
  }
  onScopeDispose(async () => {
    client?.stopReconnect()
    if (unsent.size) await Promise.allSettled(unsent)
    // Once the client is closed, a text that still waits for its reply counts as delivered.
    if (client && listener.isBusy()) client.closeOnAnswer()
    else client?.close()
  })

  // The reply mode is part of the URL, so muting or unmuting needs a new socket.
  watch(
    () => connState.value === 'ready' && isSilent.value !== preferences.muted && !listener.isBusy(),
    isDue => isDue && client?.connect(),
  )
  watch(
    () => quota.chatBlocked,
    blocked => blocked || reconnect(),
  )
  watch(
    () => trial.trialEnded,
    () => client?.stopReconnect(),
    { flush: 'sync' },
  )

  /** The service accepts no other connection until the user has logged in again. */
  const needsLogin = computed(() => userStore.state.isExpired && connState.value !== 'ready')
  useAppEvent('user-login', () => void reconnect())

  function noteFailure(error: unknown) {
    lastConnectionError.value = formatConnectionError(error) || lastConnectionError.value
  }

  function onStateChange(state: ChatClientState, info?: Partial<ReconnectInfo>) {
    connState.value = state
    reconnecting.value = info?.reconnecting && { attempt: info.attempt!, maxAttempts: info.maxAttempts! }
    if (state === 'connecting') {
      isSilent.value = preferences.muted
      // A dead socket is replaced without a close event.
      listener.onDisconnect()
    }
    if (state === 'closed') listener.onFailure(lastConnectionError.value)
    if (state !== 'ready') return
    lastConnectionError.value = ''
    sessionIds.add(client!.sessionId)
    listener.onReady()
  }

  /** A final close has the reason "CODE: detail"; any other close is a connection failure. */
  function handleClose(event: { reason?: string; message?: string }) {
    const [, code, detail] = /^([^:]*):?(.*)$/s
      .exec(event.reason || event.message || '')!
      .map(part => part.trim())
    listener.onDisconnect()
    if (code === 'TRIAL_LIMIT') return trial.markTrialEnded()
    if (code !== 'TILE_REQUIRED' && code !== 'TILE_EMPTY' && code !== 'QUOTA_LIMIT') {
      void quota.fetchQuota() // only a request can tell that the login has expired
      return noteFailure(event)
    }
    listener.onFailure(code === 'TILE_EMPTY' ? detail || t('chat.tileEmpty') : t('chat.quotaEmpty'))
    lastConnectionError.value = ''
    client?.stopReconnect()
    quota.handleShortage(code)
  }

  const statusClass = computed<'online' | 'connecting' | 'offline'>(() => {
    if (connState.value === 'ready') return quota.chatBlocked ? 'offline' : 'online'
    if (needsLogin.value) return 'offline'
    return connState.value === 'connecting' || connState.value === 'idle' ? 'connecting' : 'offline'
  })

  const statusText = computed<string>(() => {
    const reason = lastConnectionError.value
    if (quota.chatBlocked) return quota.blockedText
    if (statusClass.value === 'online') return [t('chat.online'), options.status].filter(Boolean).join(' · ')
    if (statusClass.value === 'offline') return t(reason ? 'chat.connectionFailedShort' : 'chat.offline')
    if (reconnecting.value) return reconnectingText()
    return reason ? t('chat.connectingWithReason', { reason: shortText(reason, 18) }) : t('chat.connecting')
  })

  const reconnectingText = () =>
    t('chat.reconnecting', {
      attempt: reconnecting.value?.attempt,
      max: reconnecting.value?.maxAttempts || '-',
    })

  /** Explains why sending is not possible now. */
  function connectionUnavailableText(): string {
    const reason = lastConnectionError.value
    if (needsLogin.value) return t('errors.unauthorized')
    if (reason) return t('chat.connectionFailedReason', { reason: shortText(reason) })
    if (reconnecting.value) return reconnectingText()
    return t(statusClass.value === 'offline' ? 'chat.offline' : 'chat.connecting')
  }

  const canTapRetry = computed<boolean>(() => statusClass.value === 'offline' && !quota.isClosed)

  /** Reconnects after a final close, with a new login if the old one has expired. */
  async function reconnect() {
    if (trial.trialEnded || client?.isReady || !(await requireLogin())) return
    lastConnectionError.value = ''
    client?.connect()
  }

  const revive = () => void client?.revive()
  useEventListener('online', revive)

  /** Call when the page is shown. */
  function show() {
    if (!client) return
    client.revive()
    void quota.refresh()
  }

  return proxyRefs({
    connState,
    isSilent,
    isInFront,
    statusClass,
    statusText,
    canTapRetry,
    needsLogin,
    sessionIds,
    connect,
    show,
    revive,
    reconnect,
    connectionUnavailableText,
    keepOpenFor,
    sendText: (text: string) => client?.sendText(text),
    /** The latest session id; it stays valid for requests while the socket is closed. */
    sessionId: () => client?.sessionId ?? '',
    setSessionId(id: string) {
      if (client) client.sessionId = id
      sessionIds.add(id)
    },
  })
}
