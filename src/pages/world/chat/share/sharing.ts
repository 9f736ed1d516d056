import { computed, proxyRefs, ref, shallowReactive } from 'vue'
import { api } from '@/api'
import { shareTo } from '@/features/share/share-to'
import { saveToAlbum } from '@/platform/album'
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
  const pictures: Pictures = shallowReactive(new Map())
  const drawing = computed(() => layoutCard(card, shareUrl.value, pictures, measureText))

  const sources = new Set([logoUrl, ...[...card.headAvatars, ...card.bubbles].map(({ avatar }) => avatar)])
  const picturesLoaded = Promise.all(
    [...sources].map(async source => pictures.set(source, await loadPicture(source))),
  )

  let linkRequest: Promise<string> | undefined
  async function requestLink() {
    const { roomId, messages } = payload
    const response = await api.appChat
      .createShare({ roomId, messages, agentId: '', agentName: card.headTitle, agentAvatar: '' })
      .catch(() => undefined)
    shareUrl.value = response?.data?.url ?? ''
    if (!shareUrl.value) linkRequest = undefined
    return shareUrl.value
  }
  /** Requests the link once, and again after a failure, which gives an empty text. */
  const ensureShare = () => (linkRequest ??= requestLink())
  void ensureShare()

  async function drawCard() {
    await Promise.all([ensureShare(), picturesLoaded])
    return exportDrawing(drawing.value, { name: 'chat-share', scale: fittingScale(drawing.value, 2) })
  }

  let cardImage: File | undefined
  const withCardImage = exclusive(async (use: (image: File) => Promise<unknown>) => {
    cardImage ??= await withLoading(t('chat.shareGenerating'), drawCard()).catch(() => undefined)
    if (cardImage) await use(cardImage)
    else showToast(t('chat.shareFailed'))
  })

  const saveImage = () =>
    withCardImage(image =>
      saveToAlbum(image, image.name).then(
        () => showToast(t('chat.shareSaved'), { icon: 'success' }),
        () => showToast(t('chat.shareSaveFailed')),
      ),
    )

  const shareImageTo = (target: ShareTarget) =>
    withCardImage(image =>
      shareTo(
        target,
        { image },
        { shared: t('chat.shareDone'), noApp: t('chat.shareAppMissing'), failed: t('chat.shareFailed') },
      ),
    )

  async function copyLink() {
    const link = shareUrl.value || (await withLoading(t('chat.shareGenerating'), ensureShare()))
    if (!link) showToast(t('chat.shareFailed'))
    else if (await copyText(link)) showToast(t('chat.shareLinkCopied'), { icon: 'success' })
    else await askConfirm({ title: t('chat.shareCopyLink'), content: link, showCancel: false, tone: 'gold' })
  }

  return proxyRefs({ card, drawing, saveImage, shareImageTo, copyLink })
}
