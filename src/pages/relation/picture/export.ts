import { getCurrentScope, proxyRefs, ref } from 'vue'
import { saveWithToast } from '@/features/share/share-to'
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

async function drawPicture(graph: Graph, canvas: Size) {
  const portraits = await Promise.all(
    graph.nodes.map(node => loadPicture(node.agentLogo || defaultAvatarUrl())),
  )
  const drawing = layoutGraphPicture({ graph, canvas, portraits, theme: appTheme.value }, measureText)
  return exportDrawing(drawing, { name: 'relation-graph', scale: 2 })
}

/** Saves the flat layout to the photo album, whatever the view on screen. */
export function usePictureExport(history: History, canvas: Size) {
  const scope = getCurrentScope()!
  const busy = ref(false)

  const save = exclusive(busy, async () => {
    if (!history.graph?.nodes.length) return showToast(texts.picture.empty)
    const drawing = drawPicture(history.graph, canvas).catch(() => undefined)
    const file = await withLoading(texts.picture.drawing, drawing)
    if (!scope.active) return
    if (!file) return showToast(texts.picture.failed, { icon: 'error' })
    await saveWithToast(file, { saved: texts.picture.saved, failed: t('permission.saveFailed') })
  })
  return proxyRefs({ busy, save })
}
