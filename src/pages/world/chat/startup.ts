import { nextTick } from 'vue'
import { api } from '@/api'
import { useAppEvent } from '@/shell/events'
import type { ClosePage } from '@/shell/pages'
import type { PageQuery } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import type { BackgroundMusic } from './appearance/background-music'
import type { DollConfig } from './doll-config'
import type { VoiceInput } from './input/voice-input'
import type { ChatHistory } from './messages/history'
import type { MessageList } from './messages/message'
import type { PendingReply } from './turns/pending-reply'
import type { Quota } from './turns/quota'
import type { Recovery } from './turns/recovery'
import type { ReplyTurn } from './turns/reply-turn'
import type { Session } from './turns/session'
import type { TextTurn } from './turns/text-turn'
import type { Trial } from './turns/trial'

interface Dependencies {
  list: MessageList
  session: Session
  pendingReply: PendingReply
  textTurn: TextTurn
  replyTurn: ReplyTurn
  recovery: Recovery
  voiceInput: VoiceInput
  trial: Trial
  quota: Quota
  history: ChatHistory
  dollConfig: DollConfig
  backgroundMusic: BackgroundMusic
}

/** Routes the socket's events to the modules and starts the first requests. */
export function startChat(
  modules: Dependencies,
  options: PageQuery<'pages/world/chat/index'>,
  closePage: ClosePage,
) {
  const { list, session, textTurn, replyTurn, recovery, voiceInput, trial, quota } = modules
  if (!api.appChat.hasToken()) return refuse(t('chat.loginRequired'))
  if (!options.agentId) return refuse(t('chat.missingAgent'))
  let firstMessage = (options.msg ?? '').slice(0, 280).trim()

  session.connect({
    onReady() {
      void sendFirstMessage()
      void recovery.resume()
    },
    onStt: voiceInput.handleStt,
    onTtsStart: replyTurn.beginAssistantTurn,
    onTtsSentence: replyTurn.handleTtsSentenceClip,
    onTtsStop() {
      replyTurn.endAssistantTurn()
      void quota.fetchQuota()
    },
    onAudioFrame: replyTurn.handleSentenceAudio,
    onRisk: replyTurn.handleRisk,
    onDisconnect: replyTurn.interrupt,
    onFailure: modules.pendingReply.fail,
    isBusy: () => !!modules.pendingReply.bubble || replyTurn.isAnswering,
  })
  function load() {
    void modules.history.requestNextHistorySession().then(recovery.awaitStoredReply)
    void modules.backgroundMusic.load()
    if (!trial.trial) void modules.dollConfig.fetchChatConfig()
  }
  load()
  useAppEvent('user-login', () => modules.history.historyFailed && load())
  if (!trial.trial)
    useAppEvent('agent:refresh', () => void modules.dollConfig.fetchChatConfig({ edited: true }))

  useAppEvent('call:subtitle', ({ agentId, text, role }) => {
    if (!text || agentId !== options.agentId) return
    list.pushMessage({ role, type: 'text', text, callSubtitle: true })
    void list.follow()
  })

  function refuse(reason: string) {
    showToast(reason)
    closePage({ after: 1200 })
  }

  /** The text that the page was opened with is sent once, on the first connection. */
  async function sendFirstMessage() {
    const text = firstMessage
    firstMessage = ''
    await nextTick()
    if (!quota.isClosed) textTurn.say(text)
  }
}
