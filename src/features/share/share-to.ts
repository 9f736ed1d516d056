import { saveToAlbum } from '@/platform/album'
import { refusalOf } from '@/platform/host'
import { share, type ShareContent, type ShareTarget } from '@/platform/share'
import { showToast } from '@/shell/toast'
import { explainDenial } from '@/utils/app/permissions'

export interface ShareTexts {
  shared: string
  noApp: string
  failed: string
}

/** Until then a second tap is ignored. Not until the answer: the other app may never report back. */
let busyUntil = 0

/** Shares and tells the user how it went; a cancelled share says nothing. True when it was shared. */
export async function shareTo(
  target: ShareTarget,
  content: ShareContent,
  texts: ShareTexts,
): Promise<boolean> {
  if (Date.now() < busyUntil) return false
  busyUntil = Date.now() + 1000
  const outcome = await share(target, content)
  busyUntil = 0
  if (outcome !== 'cancelled') showToast(texts[outcome], { icon: outcome === 'shared' ? 'success' : 'error' })
  return outcome === 'shared'
}

const albumTimeout = 8000

/**
 * Saves a picture to the photo album and tells the user how it went; true when it is saved. It counts as failed if the
 * phone does not answer. A success after that is still told, as when the user took long to allow it.
 */
export async function saveWithToast(
  picture: File | Promise<File>,
  texts: { saved: string; failed: string },
): Promise<boolean> {
  try {
    const saved = saveToAlbum(await picture).then(() => showToast(texts.saved, { icon: 'success' }))
    await Promise.race([saved, new Promise((_, reject) => setTimeout(reject, albumTimeout))])
    return true
  } catch (error) {
    if (refusalOf(error) === 'denied') void explainDenial('album')
    else showToast(texts.failed, { icon: 'error' })
    return false
  }
}
