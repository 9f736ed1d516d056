import { clamp } from '@vueuse/core'
import { computed, proxyRefs, ref } from 'vue'
import { asker } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { exclusive } from '@/utils/async/exclusive'
import type { Size } from '@/utils/drawing'
import { useFrameCrop } from '@/utils/media/frame-crop'
import { loadImage } from '@/utils/media/images'
import { createLasso } from './lasso'

const titles = {
  avatar: 'roleConfig.eyes.setAvatar',
  leftEye: 'roleConfig.eyes.setLeft',
  rightEye: 'roleConfig.eyes.setRight',
  eyePreset: 'roleConfig.eyes.uploadPreset',
}

export type CropTarget = keyof typeof titles
export type Cropper = ReturnType<typeof createCropper>
export type CropSession = ReturnType<typeof createSession>

const zoomStep = 1.15
const size = (width: number, height = width) => ({ width, height })

/** The stage and the frame in layout px, the output in image px. */
function cropConfig(target: CropTarget) {
  if (target === 'avatar') return { stage: size(250, 320), frame: size(153, 272), output: size(1080, 1920) }
  const square = size(Math.round(clamp(0.78 * innerWidth, 220, 360)))
  return { stage: square, frame: square, output: size(250) }
}

/** The circle that touches the frame's sides. */
function inscribedCircle({ width }: Size): Path2D {
  const path = new Path2D()
  path.arc(width / 2, width / 2, width / 2, 0, 2 * Math.PI)
  return path
}

function createSession(url: string, target: CropTarget) {
  const config = cropConfig(target)
  const view = useFrameCrop(config.frame)
  const lasso = createLasso(config.frame)
  const tool = ref<'move' | 'lasso'>('move')
  const isEye = target !== 'avatar'
  const outlines = () => [
    ...(isEye ? [inscribedCircle(config.frame)] : []),
    ...(lasso.isClosed ? [new Path2D(`M${lasso.points.join('L')}Z`)] : []),
  ]
  // An unreadable picture leaves the frame empty, and its export fails.
  loadImage(url).then(view.show, () => {})

  return proxyRefs({
    ...config,
    url,
    titleKey: titles[target],
    isEye,
    view,
    lasso,
    tool: computed({
      get: () => tool.value,
      set(next) {
        tool.value = next
        if (next === 'move') lasso.clear()
      },
    }),
    zoomIn: () => view.zoomBy(zoomStep),
    zoomOut: () => view.zoomBy(1 / zoomStep),
    cut: () => view.cut(config.output, { name: target }, outlines()),
  })
}

/** The page's image cropper; `ImageCropper.vue` shows it. */
export function createCropper() {
  const { open, ask } = asker<CropSession, File | undefined>(undefined)
  const exporting = ref(false)

  /** Resolves with a PNG of the target's size, or with undefined when the user cancels. */
  async function crop(picture: Blob, target: CropTarget) {
    const url = URL.createObjectURL(picture)
    const result = await ask(createSession(url, target))
    URL.revokeObjectURL(url)
    return result
  }

  const confirm = exclusive(exporting, async () => {
    const request = open.value
    if (!request) return
    try {
      request.answer(await request.options.cut())
    } catch {
      showToast(t('roleConfig.eyes.cropFail'), { icon: 'error' })
    }
  })

  return proxyRefs({
    session: computed(() => open.value?.options),
    exporting,
    crop,
    confirm,
    cancel: () => open.value?.answer(undefined),
  })
}
