import { api } from '@/api'
import { ApiError, failureText } from '@/api/errors'
import type { VisionReply } from '@/api/modules/appChat'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { sendOnce } from '@/utils/async/write'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { loadImage, ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'
import { isPictureShortage, shortageOf } from '../turns/allowance'
import type { Session } from '../turns/session'
import type { TextTurn } from '../turns/text-turn'
import type { ReplyTurn } from '../turns/reply-turn'
import type { Composer } from './composer'
import type { Quota } from '../turns/quota'
import type { ChatHistory } from '../messages/history'
import type { ChatMessageRecord, MessageList } from '../messages/message'
import { extractVisionAnswer, extractVisionSound } from '../turns/vision-reply'

interface Dependencies {
  agentId: string
  list: MessageList
  history: ChatHistory
  session: Session
  textTurn: TextTurn
  replyTurn: ReplyTurn
  composer: Composer
  quota: Quota
}

export type PictureInput = ReturnType<typeof createPictureInput>

/** Sends a picture with a question and shows the reply. */
export function createPictureInput({
  agentId,
  list,
  history,
  session,
  textTurn,
  replyTurn,
  composer,
  quota,
}: Dependencies) {
  const urlOf = useLocalFiles()

  async function handlePickImage() {
    if (quota.chatBlocked || quota.pictureShortage) return
    const [file] = await chooseImageWithPermission()
    if (file) await sendVision(file)
  }

  /** The draft becomes the question and the caption. */
  async function sendVision(file: File) {
    const text = composer.draft.trim()
    const question = text || t('chat.visionDefaultQ')
    composer.draft = ''
    const message = list.pushMessage({
      role: 'me',
      type: 'image',
      text,
      wireText: question,
      imageUrl: urlOf(file),
    })
    const deliver = sendOnce<[], VisionReply>({
      async send() {
        list.moveToEnd(message)
        return (await api.appChat.vision(file, { agentId, question, sessionId: session.sessionId })).data
      },
      find: () => history.findReply(message),
    })
    await attempt()

    async function attempt() {
      message.resend = undefined
      list.scrollToBottom()
      try {
        showReply(message, await withLoading(t('chat.visionSending'), deliver()))
      } catch (error) {
        message.resend = attempt
        report(error)
      }
      void quota.fetchQuota()
    }
  }

  function showReply(message: ChatMessageRecord, reply: VisionReply) {
    quota.pictureShortage = ''
    const { sessionId, imageUrl, replyDuration, audioIds } = Object(reply)
    if (sessionId) session.sessionId ||= sessionId
    if (imageUrl) void showStored(message, ossImageUrl(imageUrl))
    const text = extractVisionAnswer(reply)
    const bytes = extractVisionSound(reply)
    const sound = bytes?.length ? urlOf(new Blob([bytes], { type: 'audio/mpeg' })) : undefined
    if (text || sound)
      replyTurn.showAnswer(textTurn.pushReply(), { text, sound, duration: replyDuration, audioIds })
    else showToast(t('chat.visionFailed'), { icon: 'error' })
  }

  function report(error: unknown) {
    const shortage = shortageOf(error)
    if (isPictureShortage(error)) quota.pictureShortage = failureText(error, '')
    else if (shortage) quota.handleShortage(shortage)
    else showFriendlyFailure(error, t('chat.visionFailed'))
  }

  return { handlePickImage }
}

/** Once loaded, the uploaded copy replaces the local picture, because only it can be shared. */
async function showStored(message: ChatMessageRecord, url: string) {
  await loadImage(url).then(
    () => (message.imageUrl = url),
    () => {},
  )
}

/** Like `showFailure`, but shows the service's message only if it is short and not technical. */
export function showFriendlyFailure(error: unknown, fallback: string, busy?: string) {
  if (!(error instanceof ApiError) || !error.data?.msg || error.isSettled) return showFailure(error, fallback)
  showToast(friendlyServerMsg(error.data.msg, fallback, busy), { icon: 'error' })
}

/** Returns the service's message if it is short and not technical. */
export function friendlyServerMsg(message: string, fallback: string, busy = t('chat.visionBusy')): string {
  const text = message.trim()
  if (/[<>]|html|json|stack|exception|50\d|gateway|timeout|nginx/i.test(text)) return busy
  return text && text.length <= 40 ? text : fallback
}
