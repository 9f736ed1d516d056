/*
 * Holds the check-in status and sends the check-in; the answers of both requests pass through
 * accept, which stores them and informs the rest of the app.
 */
import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import type { CheckinStatus } from '@/api/modules/wa'
import { emitAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { exclusive } from '@/utils/async/exclusive'
import { useLoader } from '@/utils/async/loader'
import { formatCount } from '@/utils/format/numbers'

export function createCheckin() {
  const status = ref<CheckinStatus>({})
  const busy = ref(false)

  function accept(latest: CheckinStatus | null) {
    // An empty answer keeps the last known status and raises no event.
    if (!latest) return
    status.value = latest
    emitAppEvent('wa-checkin-changed', !!latest.checkedIn)
  }

  const loader = useLoader(async () => (await api.wa.getCheckin()).data, { onData: accept })
  return proxyRefs({
    status,
    busy,
    load: () => loader.load(),
    checkIn: exclusive(busy, async () => {
      // Once checked in, another call sends no request.
      if (status.value.checkedIn) return
      try {
        const { data } = await api.wa.checkin()
        loader.cancel() // its response may be older than the check-in
        // The status is set before the toast, so the event has gone out by the time the toast
        // shows.
        accept(data)
        if (data) showToast(t('waTask.checkinToast', { n: formatCount(data.amount) }))
      } catch (error) {
        await loader.load() // it may have gone through all the same, now or on another device
        // The reload has updated the status through accept, so a check-in that did go through
        // shows no failure.
        if (!status.value.checkedIn) showFailure(error, t('waTask.checkinFail'))
      }
    }),
  })
}
