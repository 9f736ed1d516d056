/*
 * Sends a chosen picture together with the draft as its question, and turns the answer into a
 * reply with text, sound or both. `handlePickImage` checks the quota and gets the file, and
 * `sendVision` adds the message and hands it to the shared delivery. Delivery calls back to
 * upload, to look for a reply in the history, and to show an answer or report a failure. A picture
 * shortage is kept in the quota, where it stops further picking until an answer arrives.
 */
import { api } from '@/api'
import { failureText } from '@/api/errors'
import type { VisionReply } from '@/api/modules/appChat'
import type { Deliver } from '@/features/conversation/delivery'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { loadImage, ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'
import { showFriendlyFailure } from '../failure'
import { isPictureShortage, shortageOf } from '../turns/allowance'
import type { Session } from '../turns/session'
import type { ReplyTurn } from '../turns/reply-turn'
import type { Composer } from './composer'
import type { Quota } from '../turns/quota'
import type { ChatHistory } from '../messages/history'
import type { ChatMessageRecord, MessageList } from '../messages/message'
import { extractVisionAnswer, extractVisionSound } from '../turns/vision-reply'

interface Dependencies {
  agentId: string
  list: MessageList
  deliver: Deliver<ChatMessageRecord>
  history: ChatHistory
  session: Session
  replyTurn: ReplyTurn
  composer: Composer
  quota: Quota
}

export type PictureInput = ReturnType<typeof createPictureInput>

/** Sends a picture with a question and shows the reply. */
export function createPictureInput({
  agentId,
  list,
  deliver,
  history,
  session,
  replyTurn,
  composer,
  quota,
}: Dependencies) {
  const urlOf = useLocalFiles()

  async function handlePickImage() {
    // Checked before the picker opens, so nobody chooses a picture that can't be sent. A picture
    // shortage blocks only this input and leaves `chatBlocked` alone.
    if (quota.chatBlocked || quota.pictureShortage) return
    const [file] = await chooseImageWithPermission()
    if (file) await sendVision(file)
  }

  /** The draft becomes the question and the caption. */
  async function sendVision(file: File) {
    // A blank draft gives an empty caption but still sends the default question. Both are kept in
    // the message, because the history has to be searched for the text that was really sent.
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
    const attempt = deliver<VisionReply>(message, {
      async send() {
        // The session id is read when the upload starts, not when the picture was picked, so a
        // later attempt uses the session of that moment.
        const upload = api.appChat.vision(file, { agentId, question, sessionId: session.sessionId() })
        return (await withLoading(t('chat.visionSending'), upload)).data
      },
      find: () => history.findReply(message),
      onAnswer: (answer, reply) => showReply(message, answer, reply),
      onFailure: report,
    })
    await attempt()
  }

  function showReply(message: ChatMessageRecord, answer: VisionReply, reply: ChatMessageRecord) {
    // An answer shows that pictures are accepted again, so the block is lifted.
    quota.pictureShortage = ''
    // `Object` turns null or undefined into an empty object, so an answer without data doesn't
    // throw here and ends in the failure toast below.
    const { sessionId, imageUrl, replyDuration, audioIds } = Object(answer)
    // A session that is already in use is kept. The id from the answer only fills a gap.
    if (sessionId && !session.sessionId()) session.setSessionId(sessionId)
    if (imageUrl) void showStored(message, ossImageUrl(imageUrl))
    const text = extractVisionAnswer(answer)
    const bytes = extractVisionSound(answer)
    // Missing and zero-length audio both give undefined, so no empty player is made and an answer
    // without text counts as failed.
    const sound = bytes?.length ? urlOf(new Blob([bytes], { type: 'audio/mpeg' })) : undefined
    if (text || sound) replyTurn.showAnswer(reply, { text, sound, duration: replyDuration, audioIds })
    else showToast(t('chat.visionFailed'), { icon: 'error' })
  }

  function report(error: unknown) {
    // The picture case is tested first, because an error that also counts as a general shortage
    // would otherwise block the whole chat.
    const shortage = shortageOf(error)
    if (isPictureShortage(error)) quota.pictureShortage = failureText(error, '')
    else if (shortage) quota.handleShortage(shortage)
    else showFriendlyFailure(error, t('chat.visionFailed'))
  }

  return { handlePickImage }
}

/** Once loaded, the uploaded copy replaces the local picture, because only it can be shared. */
async function showStored(message: ChatMessageRecord, url: string) {
  // The address is swapped only after the new picture has loaded, which avoids a blank moment. If
  // loading fails, the local picture simply stays.
  await loadImage(url).then(
    () => (message.imageUrl = url),
    () => {},
  )
}
