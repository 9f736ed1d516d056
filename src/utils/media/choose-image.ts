import { ref } from 'vue'
import { isAndroidPlatform } from '@/platform/host'
import { countCameras, pickPictures, readPicture, shrinkPicture } from '@/platform/images'
import { askAction } from '@/shell/dialogs'
import { withLoading } from '@/shell/loading'
import { pageStack, topPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { ensurePermission, hidePermissionBanner, showPermissionBanner } from '@/utils/app/permissions'
import { askPhoto } from './ask-photo'

interface ChooseImageOptions {
  count?: number
  /** "compressed" unless the picture itself matters, as for a picture that will be cropped. */
  sizeType?: 'original' | 'compressed'
  /** Skips the choice between album and camera. */
  sourceType?: 'album' | 'camera'
  /** The user has chosen nothing, or refused the camera. */
  onCancel?: () => void
}

async function takePhoto(): Promise<File[]> {
  const page = topPage()
  if (!(await countCameras())) return pickPictures({ capture: true }) // the system's camera app may still work
  if (!(await ensurePermission('camera'))) return []
  if (topPage() !== page) return [] // allowed only after the user had gone on
  const photo = await askPhoto()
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

async function pick({ count, sourceType }: ChooseImageOptions): Promise<File[]> {
  const source = sourceType ?? (await askSource())
  if (!source) return []
  return source === 'camera' ? takePhoto() : pickPictures({ count })
}

/** Makes the pictures ready under a mask that counts them. Those that cannot be read are left out. */
async function prepare(files: File[], sizeType: ChooseImageOptions['sizeType']): Promise<File[]> {
  const pictures: (File | undefined)[] = []
  const count = ref(0)
  const queue = files.entries()
  async function work() {
    for (const [index, file] of queue) {
      const picture = await readPicture(file)
      pictures[index] = picture && sizeType !== 'original' ? await shrinkPicture(picture) : picture
      count.value++
    }
  }
  const progress = () => (files.length > 1 ? ` ${count.value} / ${files.length}` : '')
  // Two at a time: a decoded photo takes up to 200 MB.
  await withLoading(() => t('common.pleaseWait') + progress(), Promise.all([work(), work()]))
  return pictures.filter(picture => picture !== undefined)
}

/**
 * Lets the user choose pictures from the album or take one, and blocks the page until they are ready. Those that cannot
 * be read are left out with a message. The list is empty when none is left, or the page has closed meanwhile.
 */
export async function chooseImageWithPermission(options: ChooseImageOptions = {}): Promise<File[]> {
  const page = topPage()
  const files = await pick(options)
  if (!files.length) {
    options.onCancel?.()
    return []
  }
  const pictures = await prepare(files, options.sizeType)
  if (!pageStack.includes(page!)) return []
  const n = files.length - pictures.length
  if (n) showToast(t('permission.unreadablePictures', { n }), { icon: 'error', duration: 2600 })
  return pictures
}
