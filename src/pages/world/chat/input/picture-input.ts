import { api } from '@/api'
import { failureText } from '@/api/http'
import type { VisionReply } from '@/api/modules/appChat'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { loadImage, ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'
import { isPictureShortage, shortageOf } from '../turns/allowance'
import type { Session } from '../turns/session'
import type { TextTurn } from '../turns/text-turn'
import type { ReplyTurn } from '../turns/reply-turn'
import type { Composer } from './composer'
import type { Quota } from '../turns/quota'
import type { ChatMessageRecord, MessageList } from '../messages/message'
import { extractVisionAnswer, extractVisionSound } from '../turns/vision-reply'

interface Dependencies {
  agentId: string
  list: MessageList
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
    list.scrollToBottom()
    try {
      showReply(message, await uploadPicture(file, question))
    } catch (error) {
      showFailure(error)
    }
    void quota.fetchQuota()
  }

  async function uploadPicture(file: File, question: string): Promise<VisionReply> {
    const request = api.appChat.vision(file, { agentId, question, sessionId: session.sessionId })
    return (await withLoading(t('chat.visionSending'), request)).data
  }

  function showReply(message: ChatMessageRecord, reply: VisionReply) {
    quota.pictureShortage = ''
    const { sessionId, imageUrl, replyDuration } = Object(reply)
    if (sessionId) session.sessionId ||= sessionId
    if (imageUrl) void showStored(message, ossImageUrl(imageUrl))
    const text = extractVisionAnswer(reply)
    const bytes = extractVisionSound(reply)
    const sound = bytes?.length ? urlOf(new Blob([bytes], { type: 'audio/mpeg' })) : undefined
    if (text || sound) replyTurn.showAnswer(textTurn.pushReply(), { text, sound, duration: replyDuration })
    else showToast(t('chat.visionFailed'))
  }

  function showFailure(error: unknown) {
    const shortage = shortageOf(error)
    if (isPictureShortage(error)) quota.pictureShortage = failureText(error, '')
    else if (shortage) quota.handleShortage(shortage)
    else showToast(friendlyServerMsg(failureText(error, ''), t('chat.visionFailed')))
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

/** Returns the service's message if it is short and not technical. */
export function friendlyServerMsg(message: string, fallback: string, busy = t('chat.visionBusy')): string {
  const text = message.trim()
  if (/[<>]|html|json|stack|exception|50\d|gateway|timeout|nginx/i.test(text)) return busy
  return text && text.length <= 40 ? text : fallback
}
