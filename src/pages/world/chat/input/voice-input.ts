import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import { ApiError, failureText } from '@/api/http'
import { Recording } from '@/platform/recorder'
import { vibrateShort } from '@/platform/vibration'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { useLocalFiles } from '@/utils/media/local-files'
import { ensurePermission } from '@/utils/app/permissions'
import { shortageOf } from '../turns/allowance'
import type { Chat } from '../chat'
import { latestUserMessage, type ChatMessageRecord } from '../messages/message'
import type { WholeReply } from '../turns/reply-turn'

/** How far above its start, in px, a finger gives the recording up. */
const cancelDistance = 80

/** With what was heard. */
type VoiceReply = WholeReply & { sttText?: string }

/** Hold to talk: a recording as long as the finger rests, and the answer to it. */
export function createVoiceInput(
  chat: Pick<
    Chat,
    'agentId' | 'list' | 'session' | 'textTurn' | 'replyTurn' | 'playback' | 'quota' | 'preferences'
  >,
) {
  const recording = shallowRef<Recording>()
  const recCancel = ref(false)
  /** How loud the voice was lately, the newest first. */
  const levels = shallowRef<readonly number[]>([])
  const addressOf = useLocalFiles()
  /** The finger that is down; another touch is another object. */
  let press: { y: number } | undefined
  let startedAt = 0

  async function onMicStart(y: number) {
    if (chat.quota.chatBlocked) return
    const own = (press = { y })
    if (!(await ensurePermission('record')) || press !== own) return
    chat.playback.stopPlayback() // else the microphone hears the doll
    startedAt = Date.now()
    recCancel.value = false
    levels.value = []
    recording.value = new Recording({
      onLevel(level) {
        if (!levels.value.length) vibrateShort() // now it hears
        levels.value = [level, ...levels.value.slice(0, 8)]
      },
      onError(error) {
        console.warn('[chat] not recorded', error)
        recording.value = undefined
        showToast(t('chat.micPermission'))
      },
    })
  }

  function onMicMove(y: number) {
    if (!recording.value) return
    const isAbove = press!.y - y > cancelDistance
    if (isAbove !== recCancel.value) vibrateShort()
    recCancel.value = isAbove
  }

  /** The finger was lifted. */
  async function onMicEnd() {
    const current = recording.value
    if (!current || recCancel.value) return onMicCancel()
    press = recording.value = undefined
    const seconds = Math.round((Date.now() - startedAt) / 1000)
    try {
      const sound = seconds ? await current.stop() : current.cancel()
      if (sound) await send(sound, seconds)
      else showToast(t('chat.tooShort'))
    } catch {
      showToast(t('chat.voiceFailed'))
    }
  }

  /** Nothing is sent, whatever was said. */
  function onMicCancel() {
    recording.value?.cancel()
    press = recording.value = undefined
  }
  onScopeDispose(onMicCancel)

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

  return proxyRefs({
    isRecording: computed<boolean>(() => !!recording.value),
    recCancel,
    levels,
    onMicStart,
    onMicMove,
    onMicEnd,
    onMicCancel,
    handleStt,
  })
}

function isSessionOver(error: unknown): boolean {
  if (!(error instanceof ApiError) || !error.data) return false
  const { code, msg, message, error: reason } = error.data as Record<string, any>
  const words = String(msg || message || reason)
  return (
    Number(code) === 54005 || /SESSION_NOT_FOUND|会话.*失效|会话.*不存在|session.*not.*found/i.test(words)
  )
}
