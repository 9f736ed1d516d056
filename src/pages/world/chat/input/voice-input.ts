/*
 * Turns a held button into a voice message and the service's answer into a reply. `useHoldToTalk`
 * handles the press and calls `send` with the recording, which adds the message and passes it to
 * the shared delivery. Each attempt produces the file, uploads it through `ask`, and then shows
 * the answer or reports the failure. The transcript can come with the answer or through
 * `handleStt`. The session decides which id is sent, whether sound is wanted and where a failure
 * is shown.
 */
import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import { ApiError } from '@/api/errors'
import type { VoiceReply } from '@/api/modules/appChat'
import type { Deliver } from '@/features/conversation/delivery'
import { useHoldToTalk } from '@/features/voice/hold-to-talk'
import type { Sound } from '@/platform/recorder'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLocalFiles } from '@/utils/media/local-files'
import { shortageOf } from '../turns/allowance'
import type { Session } from '../turns/session'
import type { TextTurn } from '../turns/text-turn'
import type { ReplyTurn } from '../turns/reply-turn'
import type { ChatHistory } from '../messages/history'
import type { Quota } from '../turns/quota'
import type { Preferences } from '../settings/preferences'
import { latestUserMessage, type ChatMessageRecord, type MessageList } from '../messages/message'

interface Dependencies {
  agentId: string
  list: MessageList
  deliver: Deliver<ChatMessageRecord>
  history: ChatHistory
  session: Session
  textTurn: TextTurn
  replyTurn: ReplyTurn
  quota: Quota
  preferences: Preferences
}

export type VoiceInput = ReturnType<typeof createVoiceInput>

/** Records a voice message, uploads it and shows the reply. */
export function createVoiceInput({
  agentId,
  list,
  deliver,
  history,
  session,
  textTurn,
  replyTurn,
  quota,
  preferences,
}: Dependencies) {
  // Remembered at creation, so that a late failure can be matched with the login it belongs to.
  const user = userStore.loginNumber()
  const urlOf = useLocalFiles()
  const talk = useHoldToTalk({
    texts: { tooShort: 'chat.tooShort', noMicrophone: 'chat.micPermission' },
    onRecorded: send,
  })

  const label = computed<string>(() => {
    // While recording, the label describes what letting go would do. The quota's text appears only
    // when no recording is running.
    if (talk.isRecording) return t(talk.willCancel ? 'chat.releaseToCancel' : 'chat.releaseToSend')
    return quota.chatBlocked ? quota.blockedHoldText : t('chat.holdToTalk')
  })

  async function send(sound: Sound, duration: number) {
    // The row appears before the upload with an empty text, which the transcript fills later.
    const message = list.pushMessage({ role: 'me', type: 'voice', text: '', duration })
    const attempt = deliver(message, {
      async send() {
        const file = await sound()
        // Set before the upload, so the message has its local recording even if sending fails.
        message.clips = [urlOf(file)]
        return ask(file)
      },
      find: () => history.findReply(message),
      onAnswer({ sttText, ...answer }, reply) {
        if (sttText) {
          message.text = sttText
          textTurn.careNotice.openFor(sttText)
        }
        replyTurn.showWholeReply(reply, answer)
      },
      onFailure(error) {
        const shortage = shortageOf(error)
        // A shortage is recorded even when the page isn't in front, because it blocks the chat for
        // later too. In front it replaces the error toast; elsewhere the general failure toast is
        // shown in either case.
        if (shortage) quota.handleShortage(shortage)
        if (!session.isInFront) reportElsewhere()
        else if (!shortage) report(error)
      },
    })
    await attempt()
  }

  function report(error: unknown) {
    if (isStaleSessionError(error)) showToast(t('chat.voiceReconnecting'))
    else showFailure(error, t('chat.voiceFailed'))
  }

  /** Without the reason, which says nothing on another page. After a logout, nobody waits for the recording. */
  function reportElsewhere() {
    if (user === userStore.loginNumber()) showToast(t('chat.voiceFailed'), { icon: 'error' })
  }

  /** Retries once with a new session when the current one has expired. */
  async function ask(sound: Blob): Promise<VoiceReply> {
    // Decided once, so that the retry asks for the same kind of reply as the first upload.
    const isSilent = session.isSilent || preferences.muted
    const upload = async (sessionId: string) => {
      const { data } = await api.appChat.audio(sound, {
        agentId,
        sessionId,
        format: 'mp3',
        replyFormat: 'mp3',
        replyMode: isSilent ? 'text' : undefined,
      })
      return data
    }
    try {
      // An id is sent only while the connection is ready. Otherwise the empty one is used, as in
      // the retry below.
      return await upload(session.connState === 'ready' ? session.sessionId() : '')
    } catch (error) {
      if (!isStaleSessionError(error)) throw error
      // The expired id is dropped before the retry, so other modules don't go on using it. A
      // second failure isn't caught here and reaches `onFailure`.
      session.setSessionId('')
      return upload('')
    }
  }

  /** The transcript may also arrive over the socket. */
  function handleStt(text: string) {
    // Only the latest message of the user is considered. If that is a typed one, or already has
    // its text, the transcript is ignored.
    const message = latestUserMessage(list.messages)
    if (text && message?.type === 'voice' && !message.text) message.text = text
  }

  return proxyRefs({ talk, label, handleStt })
}

function isStaleSessionError(error: unknown): boolean {
  if (!(error instanceof ApiError) || !error.data) return false
  // Spreading a copy also accepts data without any of these fields. The first non-empty of the
  // three texts is examined.
  const { code, msg, message, error: reason } = { ...error.data } as Record<string, unknown>
  const text = String(msg || message || reason)
  // The code may be a number or a numeric string. The patterns ignore case and allow words in
  // between, so "Session 7 not found" matches.
  return Number(code) === 54005 || /SESSION_NOT_FOUND|会话.*失效|会话.*不存在|session.*not.*found/i.test(text)
}
