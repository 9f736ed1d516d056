import { onMounted, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { LocalFile } from '@/api/call'
import { cropPresets, type CropMode } from '@/features/crop/presets'
import { appWidth } from '@/platform/window'
import { emitAppEvent } from '@/shell/events'
import { withLoading } from '@/shell/loading'
import { onPageUnload, useClosePage, usePageQuery } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { fetchPicture, type Size } from '@/utils/drawing'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { useFrameCrop } from '@/utils/media/frame-crop'
import { loadImage } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'

/** The largest frame of the output's ratio that leaves space for the bars. */
function frameFor(output: Size): Size {
  const maxHeight = Math.max(120, innerHeight - 320)
  const scale = Math.min((appWidth() - 96) / output.width, maxHeight / output.height)
  return { width: output.width * scale, height: output.height * scale }
}

export function useCoverCrop() {
  const query = usePageQuery('pages/world/story/cover-crop/index')
  const closePage = useClosePage()
  const mode = Object.hasOwn(cropPresets, query.mode ?? '') ? (query.mode as CropMode) : 'story'
  const preset = cropPresets[mode]
  const frame = frameFor(preset.output)
  const cropper = useFrameCrop(frame, { zoomOut: preset.zoomOut })
  const urlOf = useLocalFiles()
  const loading = ref(false)
  const uploading = ref(false)
  let source: LocalFile | undefined
  let closed = false

  /** A picture that cannot be read leaves the one before it in the frame. */
  async function setSource(picture: LocalFile) {
    source = picture
    loading.value = true
    const image = await (typeof picture === 'string' ? fetchPicture(picture) : Promise.resolve(picture))
      .then(bytes => loadImage(urlOf(bytes)))
      .catch(() => undefined)
    if (closed || source !== picture) return
    loading.value = false
    if (image) cropper.show(image)
    else showToast(t('story.cropLoadFail'), { icon: 'error' })
  }

  async function chooseAgain() {
    const [file] = await chooseImageWithPermission({ sizeType: 'original' })
    if (file) await setSource(file)
  }

  /** Tells the page below; without a file, that the user cancelled. */
  function answer(file?: File) {
    const result = file ? { file } : { cancelled: true as const }
    if (mode === 'vault-photo')
      emitAppEvent('vault:photo-crop', { index: Number(query.index ?? -1), ...result })
    else if (mode !== 'story')
      emitAppEvent('plan-entry:crop', { target: mode === 'plan-cover' ? 'cover' : 'gallery', ...result })
  }

  async function exportAndAnswer() {
    let file: File | undefined
    try {
      file = await cropper.cut(preset.output, { name: 'cropped', jpegQuality: 0.92 })
      const path = mode === 'story' && (await api.story.uploadCover(file, query.storyId))
      if (closed) return
      closed = true
      if (path) emitAppEvent('story:cover', path)
      else answer(file)
      closePage()
    } catch (error) {
      showFailure(error, t(file ? 'story.uploadFail' : 'story.cropFail'))
    }
  }

  const confirm = exclusive(uploading, async () => {
    if (closed) return
    if (!cropper.picture) return showToast(t('story.cropNoImage'))
    await withLoading(t('story.uploading'), exportAndAnswer())
  })

  // The cancel button, the back button and the back swipe all end here.
  onPageUnload(() => {
    if (!closed) answer()
    closed = true
  })

  if (query.src) void setSource(query.src)
  // After a reload or from a link no page waits for the result, so a crop would be lost.
  else onMounted(() => closePage())

  return proxyRefs({ mode, preset, frame, cropper, loading, uploading, chooseAgain, confirm })
}
