import { api } from '@/api'
import type { Id } from '@/api/call'
import { t } from '@/texts'
import { showFailure, succeeds } from '@/utils/app/failure'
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
    onError: error => void (loader.data && showFailure(error, t('wacal.loadFailed'))),
  })
  return loader
}

export const saveShowLike = (showId: Id, liked: boolean) =>
  succeeds(
    repeatIfLost(() => (liked ? api.wacal.likeShow(showId) : api.wacal.unlikeShow(showId))),
    t('wacal.opFailed'),
  )
