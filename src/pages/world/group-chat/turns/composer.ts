import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { isEndpointMissing, isRefusal } from '@/api/errors'
import type { GroupTurnResult } from '@/api/modules/groupChat'
import { useCareNotice } from '@/features/conversation/care-notice'
import { useHoldToTalk } from '@/features/voice/hold-to-talk'
import { readStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { sendOnce } from '@/utils/async/write'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'
import { findTurn } from '../messages/history'
import type { GroupChatMessage, MessageList, NewMessage } from '../messages/message'
import type { Playback } from '../messages/playback'
import type { Idle } from './idle'
import type { Quota } from './quota'
import type { ShowReplies } from './replies'

interface Dependencies {
  sessionId: string
  list: MessageList
  idle: Idle
  playback: Playback
  quota: Quota
  showReplies: ShowReplies
}

interface Turn {
  request(): Promise<{ data: GroupTurnResult | null }>
  onResult?(message: GroupChatMessage, result: GroupTurnResult): void
  /** May return a text that replaces the usual toast. */
  onFailure?(message: GroupChatMessage, error: unknown): string | undefined
}

export type Composer = ReturnType<typeof createComposer>

/** The input bar: sends a text, a picture or a recording, one at a time. */
export function createComposer({ sessionId, list, idle, playback, quota, showReplies }: Dependencies) {
  const inputMode = ref<'voice' | 'keyboard'>(
    readStorage('chatPrefSendMode') === 'text' ? 'keyboard' : 'voice',
  )
  const draft = ref('')
  const sending = ref(false)
  const inputDisabled = computed(() => idle.isPaused || quota.isEmpty || sending.value)
  const urlOf = useLocalFiles()

  async function send(content: Omit<NewMessage, 'role'>, turn: Turn) {
    const message = list.pushMessage({ role: 'me', ...content, resend: attempt })
    let placeholder: GroupChatMessage
    const deliver = sendOnce({
      async send() {
        list.moveToEnd(message, placeholder)
        const { data } = await turn.request()
        if (!data) throw new Error('The response has no turn')
        return data
      },
      find: () => findTurn(sessionId, list, message),
    })
    await attempt()

    async function attempt() {
      if (sending.value) return
      message.resend = undefined
      placeholder = list.pushMessage({ role: 'doll', type: 'text', text: '', pending: true })
      list.scrollToBottom()
      idle.reset()
      sending.value = true
      try {
        const data = await deliver()
        Object.assign(message, { serverId: data.userMessage?.id, turnId: data.turnId })
        turn.onResult?.(message, data)
        showReplies(data)
        void quota.fetchQuota()
      } catch (error) {
        message.resend = attempt
        quota.noteFailure(error)
        if (isRefusal(error)) void quota.fetchQuota()
        const reason = turn.onFailure?.(message, error)
        if (reason) showToast(reason, { icon: 'error' })
        else showFailure(error, t('groupChat.sendFailed'))
      }
      list.removeMessage(placeholder)
      sending.value = false
    }
  }

  const careNotice = useCareNotice()

  function sendText() {
    const text = draft.value.trim()
    if (!text || inputDisabled.value) return
    const request = () => api.groupChat.sendText(sessionId, { content: text, ...playback.replyFields() })
    function goOn() {
      draft.value = ''
      void send({ type: 'text', text }, { request })
    }
    if (!careNotice.openFor(text, goOn)) goOn()
  }

  /** The draft becomes the caption. */
  async function pickImage() {
    if (quota.isImageQuotaEmpty) return showToast(t('groupChat.imageQuotaEmpty'))
    const [file] = await chooseImageWithPermission()
    if (!file || sending.value) return
    const caption = draft.value.trim()
    draft.value = ''
    await send(
      { type: 'image', text: caption, imageUrl: urlOf(file) },
      {
        request: () => api.groupChat.sendImage(sessionId, file, { caption, ...playback.replyFields() }),
        onResult(message, { userMessage }) {
          if (userMessage?.imageUrl) message.imageUrl = ossImageUrl(userMessage.imageUrl)
        },
        onFailure(message, error) {
          list.removeMessage(message)
          draft.value ||= caption
          return isEndpointMissing(error) ? t('groupChat.imageUnsupported') : undefined
        },
      },
    )
  }

  const sendVoice = (sound: Blob, duration: number) =>
    send(
      { type: 'voice', text: '', voice: { audioUrl: urlOf(sound), duration, unread: false } },
      {
        request: () =>
          api.groupChat.sendAudio(sessionId, sound, { format: 'mp3', ...playback.replyFields() }),
        onResult(message, { sttText, userMessage }) {
          message.text = sttText || userMessage?.content || ''
          careNotice.openFor(message.text)
        },
      },
    )

  const talk = useHoldToTalk({
    texts: {
      tooShort: 'groupChat.tooShort',
      noMicrophone: 'groupChat.micPermission',
      failed: 'groupChat.voiceFailed',
    },
    onRecorded: sendVoice,
  })
  const talkLabel = computed(() => {
    if (!talk.isRecording) return t('groupChat.holdToTalk')
    return t(talk.willCancel ? 'groupChat.releaseToCancel' : 'groupChat.releaseToSend')
  })

  return proxyRefs({
    inputMode,
    draft,
    sending,
    inputDisabled,
    sendText,
    pickImage,
    talk,
    talkLabel,
    careNotice,
  })
}
