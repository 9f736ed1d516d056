import { computed, proxyRefs, ref, watch } from 'vue'
import { api } from '@/api'
import { isEndpointMissing, isRefusal } from '@/api/errors'
import type { GroupTurnResult } from '@/api/modules/groupChat'
import { useCareNotice } from '@/features/conversation/care-notice'
import { createDelivery } from '@/features/conversation/delivery'
import { useChatDraft } from '@/features/conversation/typed-text'
import { useHoldToTalk } from '@/features/voice/hold-to-talk'
import type { Sound } from '@/platform/recorder'
import { readStorage } from '@/platform/storage'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'
import type { GroupHistory } from '../messages/history'
import { toIds, type GroupChatMessage, type MessageList, type NewMessage } from '../messages/message'
import type { Playback } from '../messages/playback'
import type { Room } from '../room'
import type { Idle } from './idle'
import type { Quota } from './quota'
import type { ShowReplies } from './replies'

interface Dependencies {
  room: Room
  list: MessageList
  history: GroupHistory
  idle: Idle
  playback: Playback
  quota: Quota
  showReplies: ShowReplies
}

export type Composer = ReturnType<typeof createComposer>

/** The input bar: sends a text, a picture or a recording, one at a time. */
export function createComposer({
  room: { sessionId, roomId },
  list,
  history,
  idle,
  playback,
  quota,
  showReplies,
}: Dependencies) {
  const draft = useChatDraft(
    () => `room:${roomId}`,
    list,
    () => !!history.data,
  )
  const inputMode = ref<'voice' | 'keyboard'>(
    readStorage('chatPrefSendMode') === 'text' ? 'keyboard' : 'voice',
  )
  watch(draft, text => text.trim() && (inputMode.value = 'keyboard'), { immediate: true })
  /** A regenerated reply is pending, too, but has an id. */
  const sending = computed(() => list.all.some(({ pending, historyIds }) => pending && !historyIds))
  const inputDisabled = computed(() => idle.isPaused || quota.isEmpty || sending.value)
  const urlOf = useLocalFiles()
  const deliver = createDelivery(list, quota, () =>
    list.pushMessage({ role: 'doll', type: 'text', text: '', pending: true }),
  )

  const careNotice = useCareNotice()

  async function send(
    content: Omit<NewMessage, 'role'>,
    request: () => Promise<{ data: GroupTurnResult | null }>,
    onRefused?: (message: GroupChatMessage) => void,
  ) {
    const message = list.pushMessage({ role: 'me', ...content })
    const attempt = deliver(message, {
      canSend: () => !sending.value,
      async send() {
        idle.reset()
        const { data } = await request()
        if (!data) throw new Error('The response has no turn')
        return data
      },
      find: () => history.findTurn(message),
      onAnswer(turn, placeholder) {
        const { userMessage, turnId, sttText } = turn
        Object.assign(message, { historyIds: toIds(userMessage ?? {}), turnId })
        if (userMessage?.imageUrl) message.imageUrl = ossImageUrl(userMessage.imageUrl)
        if (message.type === 'voice') {
          message.text = sttText || userMessage?.content || ''
          careNotice.openFor(message.text)
        }
        list.removeMessage(placeholder)
        showReplies(turn)
      },
      onFailure(error) {
        quota.noteFailure(error)
        if (isRefusal(error) || isEndpointMissing(error)) onRefused?.(message)
        if (message.type === 'image' && isEndpointMissing(error))
          showToast(t('groupChat.imageUnsupported'), { icon: 'error' })
        else
          showFailure(error, t(message.type === 'voice' ? 'groupChat.voiceFailed' : 'groupChat.sendFailed'))
      },
    })
    await attempt()
  }

  function sendText() {
    const text = draft.value.trim()
    if (!text || inputDisabled.value) return
    function goOn() {
      draft.value = ''
      void send({ type: 'text', text }, () =>
        api.groupChat.sendText(sessionId, { content: text, ...playback.replyFields() }),
      )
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
      () => api.groupChat.sendImage(sessionId, file, { caption, ...playback.replyFields() }),
      message => {
        list.removeMessage(message)
        draft.value ||= caption
      },
    )
  }

  function sendVoice(sound: Sound, duration: number) {
    const voice = { audioUrl: '', duration, unread: false }
    void send({ type: 'voice', text: '', voice }, async () => {
      const file = await sound()
      voice.audioUrl ||= urlOf(file)
      return api.groupChat.sendAudio(sessionId, file, { format: 'mp3', ...playback.replyFields() })
    })
  }

  const talk = useHoldToTalk({
    texts: { tooShort: 'groupChat.tooShort', noMicrophone: 'groupChat.micPermission' },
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
