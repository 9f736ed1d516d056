import { previewImages } from '@/utils/media/preview-images'
import { signVaultImage } from './sign-image'

/** Opens the viewer with fresh URLs. Pictures that cannot be signed are left out. */
export async function previewVaultImages(paths: string[], start = 0) {
  const urls = await Promise.all(paths.map(signVaultImage))
  if (urls[start]) previewImages(urls.filter(Boolean), urls.slice(0, start).filter(Boolean).length)
}
