import { api } from '@/api'
import type { Id } from '@/api/call'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { repeatIfLost } from '@/utils/async/optimistic'

export const placeText = ({ city, address }: { city?: string; address?: string }) =>
  [city, address].filter(Boolean).join(' · ')

/** A loader that says when its data could not be renewed. Without data, the page itself shows the failure. */
export function useCalendarLoader<Data, Args extends unknown[] = []>(
  request: (...args: Args) => Promise<Data>,
  onData?: (data: Data) => void,
) {
  const loader = useLoader(request, {
    onData,
    onError: error => void (loader.data && showFailure(error, t('wacal.loadFailed'))),
  })
  return loader
}

/** Waits for a change and returns whether it was saved; a failure is shown as a toast. */
export async function succeeds(request: Promise<unknown>, failure = t('wacal.opFailed')): Promise<boolean> {
  try {
    await request
    return true
  } catch (error) {
    showFailure(error, failure)
    return false
  }
}

export const saveShowLike = (showId: Id, liked: boolean) =>
  succeeds(repeatIfLost(() => (liked ? api.wacal.likeShow(showId) : api.wacal.unlikeShow(showId))))
