import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { askBackground } from '@/features/conversation/ask-background'
import { readStorage, writeStorage } from '@/platform/storage'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useFrameCrop } from '@/utils/media/frame-crop'
import { loadImage, ossImageUrl } from '@/utils/media/images'
import { useLocalFiles } from '@/utils/media/local-files'

/** px */
export const cropFrame = { width: 153, height: 272 }
const output = { width: 1080, height: 1920 }

export type Background = ReturnType<typeof createBackground>

/** The chat background. The picture is stored on the service, its opacity on this device. */
export function createBackground(agentId: string) {
  const path = ref('')
  const opacityKey = `chatBackgroundOpacity:${userStore.storageId('current')}:${agentId}`
  const stored = readStorage(opacityKey)
  const isValid = stored !== '' && Number(stored) >= 0 && Number(stored) <= 100
  const opacity = ref(isValid ? Math.round(Number(stored)) : 40)
  const cropper = useFrameCrop(cropFrame)
  const urlOf = useLocalFiles()

  async function openChatBackgroundSetting() {
    const file = await askBackground(!!path.value)
    if (file === 'clear') return save('')
    if (!file) return
    try {
      cropper.show(await loadImage(urlOf(file)))
    } catch {
      showToast(t('chat.backgroundCropFailed'), { icon: 'error' })
    }
  }

  async function confirmImageCropper() {
    let file: File
    try {
      file = await withLoading(t('common.uploading'), cropper.cut(output, { name: 'background' }))
    } catch {
      return showToast(t('chat.backgroundCropFailed'), { icon: 'error' })
    }
    cropper.show()
    try {
      await save(await withLoading(t('common.uploading'), api.agent.uploadImage(file)))
    } catch (error) {
      showFailure(error, t('chat.backgroundUploadFailed'))
    }
  }

  /** An empty path clears the background. The old picture stays until the request succeeds. */
  async function save(newPath: string) {
    try {
      const { data } = await withLoading(t('common.saving'), api.agent.updateChatBackground(agentId, newPath))
      const saved =
        typeof data === 'string' ? data : data?.chatBackgroundUrl || data?.chatBackground || data?.url
      path.value = newPath && (saved || newPath)
      showToast(t(newPath ? 'chat.backgroundSaveSuccess' : 'chat.backgroundClearSuccess'), {
        icon: 'success',
      })
    } catch (error) {
      showFailure(error, t('chat.backgroundSaveFailed'))
    }
  }

  return proxyRefs({
    /** The object path; empty without a background. */
    path,
    url: computed<string>(() => ossImageUrl(path.value.trim())),
    /** % */
    opacity: computed<number>({
      get: () => opacity.value,
      set: value => writeStorage(opacityKey, (opacity.value = value)),
    }),
    cropper,
    openChatBackgroundSetting,
    confirmImageCropper,
  })
}
