import { api } from '@/api'
import { failureText } from '@/api/http'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'
import { isPictureShortage, shortageOf } from '../turns/allowance'
import type { Chat } from '../chat'
import type { ChatMessageRecord } from '../messages/message'
import { extractVisionAnswer, extractVisionSound, type VisionReply } from '../turns/vision-reply'

/** A picture with a question, and what the doll sees in it. */
export function createPictureInput(
  chat: Pick<Chat, 'agentId' | 'list' | 'session' | 'textTurn' | 'replyTurn' | 'composer' | 'quota'>,
) {
  const addressOf = useLocalFiles()

  async function handlePickImage() {
    if (chat.quota.chatBlocked || chat.quota.pictureShortage) return
    const [file] = await chooseImageWithPermission()
    if (file) await sendVision(file)
  }

  /** The draft is the question, and stays with the picture. */
  async function sendVision(file: File) {
    const text = chat.composer.draft.trim()
    const question = text || t('chat.visionDefaultQ')
    chat.composer.draft = ''
    const message = chat.list.pushMessage({
      role: 'me',
      type: 'image',
      text,
      wireText: question,
      imageUrl: addressOf(file),
    })
    chat.list.scrollToBottom()
    try {
      showReply(message, await lookAt(file, question))
    } catch (error) {
      showFailure(error)
    }
    void chat.quota.fetchQuota()
  }

  async function lookAt(file: File, question: string): Promise<VisionReply> {
    const { agentId, session } = chat
    const request = api.appChat.vision(file, { agentId, question, sessionId: session.sessionId })
    return (await withLoading(t('chat.visionSending'), request)).data
  }

  function showReply(message: ChatMessageRecord, reply: VisionReply) {
    chat.quota.pictureShortage = ''
    const { sessionId, imageUrl, replyDuration } = Object(reply)
    if (sessionId) chat.session.sessionId ||= sessionId
    if (imageUrl) void showStored(message, ossImageUrl(imageUrl))
    const text = extractVisionAnswer(reply)
    const bytes = extractVisionSound(reply)
    const sound = bytes?.length ? addressOf(new Blob([bytes], { type: 'audio/mpeg' })) : undefined
    if (text || sound)
      chat.replyTurn.showAnswer(chat.textTurn.pushReply(), { text, sound, duration: replyDuration })
    else showToast(t('chat.visionFailed'))
  }

  function showFailure(error: unknown) {
    const shortage = shortageOf(error)
    if (isPictureShortage(error)) chat.quota.pictureShortage = failureText(error, '')
    else if (shortage) chat.quota.runOut(shortage)
    else showToast(friendlyServerMsg(failureText(error, ''), t('chat.visionFailed')))
  }

  return { handlePickImage }
}

/** The service's copy, which can be shared, takes the place of the local picture once it is there. */
async function showStored(message: ChatMessageRecord, address: string) {
  const image = new Image()
  image.src = address
  await image.decode().catch(() => (address = ''))
  if (address) message.imageUrl = address
}

/** The service's own words when they are made for people: short, and no report of a technical failure. */
export function friendlyServerMsg(message: string, fallback: string, busy = t('chat.visionBusy')): string {
  const text = message.trim()
  if (/[<>]|html|json|stack|exception|50\d|gateway|timeout|nginx/i.test(text)) return busy
  return text && text.length <= 40 ? text : fallback
}
