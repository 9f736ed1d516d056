import { api } from '@/api'
import type { Id } from '@/api/call'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'

export const placeText = ({ city, address }: { city?: string; address?: string }) =>
  [city, address].filter(Boolean).join(' · ')

export const reportLoadFailure = () => showToast(t('wacal.loadFailed'))

/** Waits for a change and returns whether it was saved; a failure is shown as a toast. */
export async function succeeds(request: Promise<unknown>, failure = t('wacal.opFailed')): Promise<boolean> {
  try {
    await request
    return true
  } catch {
    showToast(failure)
    return false
  }
}

export const saveShowLike = (showId: Id, liked: boolean) =>
  succeeds(liked ? api.wacal.likeShow(showId) : api.wacal.unlikeShow(showId))
