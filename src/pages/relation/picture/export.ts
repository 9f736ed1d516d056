import { promiseTimeout } from '@vueuse/core'
import { getCurrentScope, proxyRefs, ref } from 'vue'
import { saveToAlbum } from '@/platform/album'
import { openAppSettings } from '@/platform/permissions'
import { askConfirm } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { appTheme } from '@/utils/app/theme'
import { exclusive } from '@/utils/async/exclusive'
import { exportDrawing, loadPicture, measureText, type Size } from '@/utils/drawing'
import { defaultAvatarUrl } from '@/utils/media/images'
import type { History } from '../history'
import type { Graph } from '../model'
import { texts } from '../texts'
import { layoutGraphPicture } from './layout'

const albumTimeout = 8000

async function drawPicture(graph: Graph, canvas: Size) {
  const portraits = await Promise.all(
    graph.nodes.map(node => loadPicture(node.agentLogo || defaultAvatarUrl())),
  )
  const drawing = layoutGraphPicture({ graph, canvas, portraits, theme: appTheme.value }, measureText)
  return exportDrawing(drawing, { name: 'relation-graph', scale: 2 })
}

async function explainSaveFailure(error: unknown) {
  const { errMsg, message } = Object(error) as Record<string, string | undefined>
  if (!/auth|deny|denied|permission/i.test(errMsg ?? message ?? ''))
    return showToast(t('permission.saveFailed'))
  const confirmed = await askConfirm({
    title: t('permission.title'),
    content: t('permission.albumSaveDenied'),
    confirmText: t('permission.goSettings'),
    cancelText: t('common.cancel'),
    tone: 'gold',
  })
  if (confirmed) void openAppSettings()
}

/** Saves the flat layout to the photo album, whatever the view on screen. */
export function usePictureExport(history: History, canvas: Size) {
  const scope = getCurrentScope()!
  const busy = ref(false)

  async function drawAndSave(graph: Graph) {
    const file = await drawPicture(graph, canvas).catch(() => undefined)
    if (!scope.active) return
    if (!file) return showToast(texts.picture.failed)
    await Promise.race([saveToAlbum(file, file.name), promiseTimeout(albumTimeout, true)])
    showToast(texts.picture.saved, { icon: 'success' })
  }

  const save = exclusive(busy, async () => {
    if (!history.graph?.nodes.length) return showToast(texts.picture.empty)
    await withLoading(texts.picture.drawing, drawAndSave(history.graph)).catch(
      (error: unknown) => void explainSaveFailure(error),
    )
  })
  return proxyRefs({ busy, save })
}
