import { reactive, ref } from 'vue'
import { api } from '@/api'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { useLocalFiles } from '@/utils/media/local-files'

export type Side = 'front' | 'back'

const maxPhotoBytes = 5 * 1024 * 1024

/** The two photos of a document. One is uploaded at a time, and a failed upload keeps the earlier photo. */
export function useDocumentPhotos() {
  const urlOf = useLocalFiles()
  const photos = reactive<Partial<Record<Side, { path: string; preview: string }>>>({})
  const uploading = ref<Side>()

  async function choose(side: Side) {
    if (uploading.value) return
    const [file] = await chooseImageWithPermission()
    if (!file || uploading.value) return
    if (file.size > maxPhotoBytes) return showToast(t('sound.sizeTip'), { icon: 'error' })
    uploading.value = side
    try {
      const path = await api.soundReproduction.uploadIdentityImage(file)
      photos[side] = { path, preview: urlOf(file) }
    } catch (error) {
      showFailure(error, t('sound.uploadFailed'))
    }
    uploading.value = undefined
  }

  return { photos, uploading, choose }
}
