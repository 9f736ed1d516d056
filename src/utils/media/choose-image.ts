import { isAndroidPlatform } from '@/platform/host'
import { countCameras, pickPictures, readPicture, shrinkPicture } from '@/platform/images'
import { askAction, asker } from '@/shell/dialogs'
import { topPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { ensurePermission, hidePermissionBanner, showPermissionBanner } from '@/utils/app/permissions'

interface ChooseImageOptions {
  count?: number
  /** "compressed" unless the picture itself matters, as for a picture that will be cropped. */
  sizeType?: 'original' | 'compressed'
  /** Skips the choice between album and camera. */
  sourceType?: 'album' | 'camera'
  /** The user refused the camera permission, as opposed to cancelling. */
  onRefused?: () => void
}

const camera = asker<void, File | undefined>(undefined)
/** The pending photo request, which `CameraView` resolves. */
export const cameraRequest = camera.open

async function takePhoto(onRefused?: () => void): Promise<File[]> {
  const page = topPage()
  if (!(await countCameras())) return pickPictures({ capture: true }) // the system's camera app may still work
  if (!(await ensurePermission('camera'))) {
    onRefused?.()
    return []
  }
  if (topPage() !== page) return [] // allowed only after the user had gone on
  const photo = await camera.ask()
  return photo ? [photo] : []
}

async function askSource(): Promise<'album' | 'camera' | undefined> {
  if (isAndroidPlatform())
    showPermissionBanner(t('permission.imagePickTitle'), t('permission.imagePickReason'))
  try {
    const index = await askAction({ items: [t('permission.fromAlbum'), t('permission.fromCamera')] })
    return (['album', 'camera'] as const)[index]
  } finally {
    hidePermissionBanner()
  }
}

/**
 * Lets the user choose pictures from the album or take one. The list is empty when they cancel or refuse
 * the camera; `onRefused` tells the two apart.
 */
export async function chooseImageWithPermission(options: ChooseImageOptions = {}): Promise<File[]> {
  const { count = 1, sizeType = 'compressed' } = options
  const source = options.sourceType ?? (await askSource())
  if (!source) return []
  const files = source === 'camera' ? await takePhoto(options.onRefused) : await pickPictures({ count })
  const pictures = (await Promise.all(files.map(readPicture))).filter(picture => picture !== undefined)
  if (pictures.length < files.length) showToast(t('permission.notPicture'), { icon: 'error' })
  return sizeType === 'original' ? pictures : Promise.all(pictures.map(shrinkPicture))
}
