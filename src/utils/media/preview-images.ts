import { closeWithPage } from '@/shell/dialogs'
import { ossImageUrl } from './images'

const loadViewer = async () => {
  const [{ showImagePreview }] = await Promise.all([
    import('vant/es/image-preview'),
    import('vant/es/style/css-variables.css'),
    import('vant/es/style/animation.css'),
    import('vant/es/overlay/index.css'),
    import('vant/es/popup/index.css'),
    import('vant/es/loading/index.css'),
    import('vant/es/image/index.css'),
    import('vant/es/swipe/index.css'),
    import('vant/es/swipe-item/index.css'),
    import('vant/es/image-preview/index.css'),
  ])
  return showImagePreview
}

/** Opens a full-screen viewer with zoom and swipe. A tap or the back button closes it. */
export async function previewImages(sources: string[], startPosition = 0) {
  const show = await loadViewer()
  const viewer = show({
    images: sources.map(ossImageUrl),
    startPosition,
    showIndex: sources.length > 1,
    loop: false,
    onClose: () => release(),
  })
  const release = closeWithPage(() => viewer?.close())
}
