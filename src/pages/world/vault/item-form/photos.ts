import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { cropPicture } from '@/features/crop/crop'
import { signVaultImage } from '@/features/vault/pictures/sign-image'
import { withLoading } from '@/shell/loading'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { chooseImageWithPermission } from '@/utils/media/choose-image'
import { useLocalFiles } from '@/utils/media/local-files'

/** A stored path together with its preview, so that the two cannot get out of step. */
export interface Photo {
  /** Empty while it uploads. */
  path: string
  /** What `VaultImage` shows: the path, or the local file of a photo added on this page. */
  preview: string
}

export const toPhotos = (paths: string[]): Photo[] => paths.map(path => ({ path, preview: path }))
export const toPaths = (photos: Photo[]) => photos.map(({ path }) => path)

/** Changes reactive lists of photos in place, one upload at a time. */
export function usePhotoUploads(itemId?: string) {
  const urlOf = useLocalFiles()
  const uploading = ref(false)

  async function uploadAll(files: File[]) {
    uploading.value = true
    const uploads = Promise.allSettled(files.map(file => api.vault.uploadImage(file, itemId)))
    const results = await withLoading(t('vault.form.uploading'), uploads)
    uploading.value = false
    return results
  }

  /** The picked photos show at once, from the index passed to `onShown`. Those whose upload fails go again. */
  async function add(photos: Photo[], max: number, onShown?: (index: number) => void) {
    const count = max - photos.length
    const files = (await chooseImageWithPermission({ count })).slice(0, count)
    if (!files.length || uploading.value) return
    const start = photos.length
    const previews = files.map(urlOf)
    photos.push(...previews.map(preview => ({ path: '', preview })))
    onShown?.(start)

    const results = await uploadAll(files)
    const stored = results.flatMap((result, n) =>
      result.status === 'fulfilled' ? { path: result.value, preview: previews[n] } : [],
    )
    photos.splice(start, files.length, ...stored)
    const failure = results.find(result => result.status === 'rejected')
    const summary = t('vault.form.uploadResult', { ok: stored.length, fail: files.length - stored.length })
    if (failure) showFailure(failure.reason, summary)
  }

  async function recrop(photos: Photo[], index: number) {
    const photo = photos[index]
    const url = await signVaultImage(photo.preview)
    if (!url) return showToast(t('vault.toast.loadFailed'), { icon: 'error' })
    const file = await cropPicture(url, { mode: 'vault-photo', index })
    if (!file) return
    const [result] = await uploadAll([file])
    if (result.status === 'fulfilled') Object.assign(photo, { path: result.value, preview: urlOf(file) })
    else showFailure(result.reason, t('vault.toast.saveFailed'))
  }

  return proxyRefs({ uploading, add, recrop })
}
