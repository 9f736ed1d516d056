import { api } from '@/api'
import type { Id } from '@/api/call'
import { isSettled } from '@/api/errors'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'
import { useLoader } from '@/utils/async/loader'
import { repeatIfLost } from '@/utils/async/write'

export const placeText = ({ city, address }: { city?: string; address?: string }) =>
  [city, address].filter(Boolean).join(' · ')

/** A loader that says when its data could not be renewed. Without data, the page itself shows the failure. */
export function useCalendarLoader<Data, Args extends unknown[] = []>(
  request: (...args: Args) => Promise<Data>,
  onData?: (data: Data) => void,
) {
  const loader = useLoader(request, {
    onData,
    // Without the service's reason, which would seem to be about the change that has just been saved.
    onError: error =>
      void (loader.data && !isSettled(error) && showToast(t('wacal.loadFailed'), { icon: 'error' })),
  })
  return loader
}

export const saveShowLike = (showId: Id, liked: boolean) =>
  succeeds(
    repeatIfLost(() => (liked ? api.wacal.likeShow(showId) : api.wacal.unlikeShow(showId))),
    t('wacal.opFailed'),
  )
