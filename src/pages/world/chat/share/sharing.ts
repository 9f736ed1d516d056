/*
 * Prepares a group conversation for sharing as a picture or a link. The link and the pictures are
 * requested at once, and the drawing updates as they arrive. Exporting waits for both, and the
 * finished file is kept for later saves and shares.
 */
import { computed, getCurrentScope, proxyRefs, ref, shallowReactive } from 'vue'
import { api } from '@/api'
import { saveWithToast, shareTo } from '@/features/share/share-to'
import { copyText } from '@/platform/clipboard'
import type { ShareTarget } from '@/platform/share'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { exportDrawing, fittingScale, loadPicture, measureText } from '@/utils/drawing'
import { describeCard, type GroupPayload } from './card'
import { layoutCard, logoUrl, type Pictures } from './layout'

export function createSharing(payload: GroupPayload) {
  const card = describeCard(payload)
  const shareUrl = ref('')
  // Shallow, so that setting an entry renews the drawing while the pictures themselves are not
  // wrapped in proxies.
  const pictures: Pictures = shallowReactive(new Map())
  const drawing = computed(() => layoutCard(card, shareUrl.value, pictures, measureText))

  // The set loads an avatar that several bubbles share only once.
  const sources = new Set([logoUrl, ...[...card.headAvatars, ...card.bubbles].map(({ avatar }) => avatar)])
  const picturesLoaded = Promise.all(
    [...sources].map(async source => pictures.set(source, await loadPicture(source))),
  )

  let linkRequest: Promise<string> | undefined
  async function requestLink() {
    const { id: roomId, messages } = payload
    const response = await api.appChat
      .createShare({ roomId, messages, agentId: '', agentName: card.headTitle, agentAvatar: '' })
      .catch(() => undefined)
    shareUrl.value = response?.data?.url ?? ''
    // Clears the way for another attempt. The await above ensures that linkRequest has already
    // been assigned, so this is not overwritten.
    if (!shareUrl.value) linkRequest = undefined
    return shareUrl.value
  }
  /** Requests the link once, and again after a failure, which gives an empty text. */
  const ensureShare = () => (linkRequest ??= requestLink())
  // Started early, so that the code can appear in the drawing before the user picks an action.
  void ensureShare()

  async function drawCard() {
    // A failed link does not reject, so the card is then exported with the placeholder.
    await Promise.all([ensureShare(), picturesLoaded])
    return exportDrawing(drawing.value, { name: 'chat-share', scale: fittingScale(drawing.value, 2) })
  }

  // Has to be read during setup, before any await, and requires the caller to run inside a scope.
  const scope = getCurrentScope()!
  let cardImage: File | undefined
  /** Undefined when it fails, is already being drawn, or the page has closed meanwhile. */
  const ensureCardImage = exclusive(async () => {
    // Only a success is kept; after a failure the next call draws again.
    cardImage ??= await withLoading(t('chat.shareGenerating'), drawCard()).catch(() => undefined)
    // Closing the page ends the action without an error message.
    if (!scope.active) return undefined
    if (!cardImage) showToast(t('chat.shareFailed'), { icon: 'error' })
    return cardImage
  })

  const saveImage = exclusive(async () => {
    const image = await ensureCardImage()
    if (image) await saveWithToast(image, { saved: t('chat.shareSaved'), failed: t('chat.shareSaveFailed') })
  })

  async function shareImageTo(target: ShareTarget) {
    const image = await ensureCardImage()
    const texts = {
      shared: t('chat.shareDone'),
      noApp: t('chat.shareAppMissing'),
      failed: t('chat.shareFailed'),
    }
    if (image) await shareTo(target, { image }, texts)
  }

  async function copyLink() {
    // Uses a link that is already there without showing the loading state.
    const link = shareUrl.value || (await withLoading(t('chat.shareGenerating'), ensureShare()))
    // When copying fails, the dialog shows the link itself, so the user can still get at it.
    if (!link) showToast(t('chat.shareFailed'), { icon: 'error' })
    else if (await copyText(link)) showToast(t('chat.shareLinkCopied'), { icon: 'success' })
    else await askConfirm({ title: t('chat.shareCopyLink'), content: link, showCancel: false, tone: 'gold' })
  }

  return proxyRefs({ card, drawing, saveImage, shareImageTo, copyLink })
}
