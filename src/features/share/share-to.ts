import { saveToAlbum } from '@/platform/album'
import { share, type ShareContent, type ShareTarget } from '@/platform/share'
import { showToast } from '@/shell/toast'

export interface ShareTexts {
  shared: string
  noApp: string
  failed: string
}

/** Shares and tells the user how it went; a cancelled share says nothing. True when it was shared. */
export async function shareTo(
  target: ShareTarget,
  content: ShareContent,
  texts: ShareTexts,
): Promise<boolean> {
  const outcome = await share(target, content)
  if (outcome !== 'cancelled') showToast(texts[outcome], { icon: outcome === 'shared' ? 'success' : 'error' })
  return outcome === 'shared'
}

/** Saves a picture to the photo album and shows the outcome. */
export const saveWithToast = (picture: File, texts: { saved: string; failed: string }): Promise<void> =>
  saveToAlbum(picture, picture.name).then(
    () => showToast(texts.saved, { icon: 'success' }),
    () => showToast(texts.failed, { icon: 'error' }),
  )
