import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import { ApiError, failureText } from '@/api/http'
import { useHoldToTalk } from '@/features/voice/hold-to-talk'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useLocalFiles } from '@/utils/media/local-files'
import { shortageOf } from '../turns/allowance'
import type { Chat } from '../chat'
import { latestUserMessage, type ChatMessageRecord } from '../messages/message'
import type { WholeReply } from '../turns/reply-turn'

/** With what was heard. */
type VoiceReply = WholeReply & { sttText?: string }

/** Hold to talk: a recording as long as the finger rests, and the answer to it. */
export function createVoiceInput(
  chat: Pick<
    Chat,
    'agentId' | 'list' | 'session' | 'textTurn' | 'replyTurn' | 'playback' | 'quota' | 'preferences'
  >,
) {
  const addressOf = useLocalFiles()
  const talk = useHoldToTalk({
    texts: { tooShort: 'chat.tooShort', noMicrophone: 'chat.micPermission', failed: 'chat.voiceFailed' },
    onStart: () => chat.playback.stopPlayback(), // or the microphone would record the doll
    onRecorded: send,
  })

  const label = computed<string>(() => {
    if (talk.isRecording) return t(talk.willCancel ? 'chat.releaseToCancel' : 'chat.releaseToSend')
    return chat.quota.chatBlocked ? chat.quota.blockedHoldText : t('chat.holdToTalk')
  })

  async function send(sound: Blob, duration: number) {
    const said = chat.list.pushMessage({
      role: 'me',
      type: 'voice',
      text: '',
      duration,
      clips: [addressOf(sound)],
    })
    const reply = chat.textTurn.pushReply({ pending: true })
    chat.list.scrollToBottom()
    try {
      const { sttText, ...answer } = await ask(sound)
      if (sttText) {
        showTranscript(said, sttText)
        chat.textTurn.careFor(sttText)
      }
      if (!chat.replyTurn.showWholeReply(reply, answer)) chat.list.removeMessage(reply)
    } catch (error) {
      chat.list.removeMessage(reply)
      const shortage = shortageOf(error)
      if (shortage) chat.quota.runOut(shortage)
      else if (isSessionOver(error)) showToast(t('chat.voiceReconnecting'))
      else showToast(failureText(error, t('chat.voiceFailed')))
    }
    void chat.quota.fetchQuota()
  }

  /** A conversation that the service has closed costs a second try, as the beginning of a new one. */
  async function ask(sound: Blob): Promise<VoiceReply> {
    const isSilent = chat.session.isSilent || chat.preferences.muted
    const upload = async (sessionId: string) => {
      const { data } = await api.appChat.audio(sound, {
        agentId: chat.agentId,
        sessionId,
        format: 'mp3',
        replyFormat: 'mp3',
        replyMode: isSilent ? 'text' : undefined,
      })
      return data
    }
    try {
      return await upload(chat.session.sessionId)
    } catch (error) {
      if (!isSessionOver(error)) throw error
      chat.session.sessionId = ''
      return upload('')
    }
  }

  function showTranscript(message: ChatMessageRecord, text: string) {
    Object.assign(message, { text, showText: true })
    void chat.list.follow()
  }

  /** The open line tells what was heard, too. */
  function handleStt(text: string) {
    const message = latestUserMessage(chat.list.messages)
    if (text && message?.type === 'voice' && !message.text) showTranscript(message, text)
  }

  return proxyRefs({ talk, label, isRecording: computed<boolean>(() => talk.isRecording), handleStt })
}

function isSessionOver(error: unknown): boolean {
  if (!(error instanceof ApiError) || !error.data) return false
  const { code, msg, message, error: reason } = error.data as Record<string, any>
  const words = String(msg || message || reason)
  return (
    Number(code) === 54005 || /SESSION_NOT_FOUND|会话.*失效|会话.*不存在|session.*not.*found/i.test(words)
  )
}
