import { useObjectUrl } from '@vueuse/core'
import { getCurrentScope, proxyRefs, ref, shallowRef } from 'vue'
import { saveWithToast, shareTo } from '@/features/share/share-to'
import type { ShareTarget } from '@/platform/share'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import { exportDrawing, fittingScale, measureText } from '@/utils/drawing'
import { loadImage } from '@/utils/media/images'
import { flatStars } from '../flat/star-map'
import type { Growth } from '../growth'
import { layoutGrowthCard } from './card'

/** The card of the memory or milestone in focus. It is drawn once for each opening, and is its own preview. */
export function useGrowthShare(growth: Growth, dollName: () => string) {
  const scope = getCurrentScope()!
  const open = ref(false)
  const card = shallowRef<File>()

  async function drawShareCard() {
    const dataURL = await growth.galaxy.requestCapture()
    const capture = dataURL ? await loadImage(dataURL).catch(() => undefined) : undefined
    const stars = flatStars(growth.engrams)
    const content = {
      ...growth.focused,
      dollName: dollName(),
      capture,
      stars,
      focusedIndex: growth.focusedIndex('memory'),
    }
    const drawing = layoutGrowthCard(content, measureText)
    return exportDrawing(drawing, { name: 'growth-card', scale: fittingScale(drawing, 2) })
  }

  return proxyRefs({
    open,
    previewUrl: useObjectUrl(card),
    show: exclusive(async () => {
      if (!growth.engrams.length && !growth.milestones.length) return showToast(t('growth.blankTitle'))
      const file = await withLoading(t('growth.shareGenerating'), drawShareCard()).catch(() => undefined)
      if (!scope.active) return
      if (!file) return showToast(t('growth.shareFailed'), { icon: 'error' })
      card.value = file
      open.value = true
    }),
    save: exclusive(() =>
      saveWithToast(card.value!, { saved: t('growth.shareSaved'), failed: t('growth.shareSaveFailed') }),
    ),
    shareTo: (target: ShareTarget) =>
      shareTo(
        target,
        { image: card.value! },
        {
          shared: t('growth.shareDone'),
          noApp: t('growth.shareAppMissing'),
          failed: t('growth.shareFailed'),
        },
      ),
  })
}
