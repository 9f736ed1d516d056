/*
 * Lets a signed-in user check in and keeps `done` in line with the service. `load` reads the
 * state, while `checkIn` sends the claim, announces it to the app and shows the reward. After most
 * failures the state is read again first, and a warning follows only if the check-in is still
 * open.
 */
import { proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { failureText, isSettled } from '@/api/errors'
import { askConfirm } from '@/shell/dialogs'
import { emitAppEvent } from '@/shell/events'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { fetchCheckin } from '@/utils/app/unread'
import { exclusive } from '@/utils/async/exclusive'

/** The daily check-in and its reward in tiles. */
export function createCheckin() {
  const done = ref(false)
  const busy = ref(false)

  async function load() {
    // Resets the flag, so that a visitor does not see the state of an earlier login.
    if (!userStore.isLoggedIn()) return void (done.value = false)
    try {
      const { data } = await fetchCheckin()
      if (data) done.value = !!data.checkedIn
    } catch {
      // Requested again when the page is next shown.
    }
  }

  return proxyRefs({
    done,
    busy,
    load,
    checkIn: exclusive(busy, async () => {
      if (!userStore.isLoggedIn()) return showToast(t('home.loginFirst'))
      if (done.value) return
      const answer = { showCancel: false, confirmText: t('common.confirm') }
      try {
        const { data } = await api.wa.checkin()
        done.value = true
        emitAppEvent('wa-checkin-changed', true)
        // Not awaited, so the check-in ends without waiting for the dialog to close.
        void askConfirm({
          ...answer,
          title: t('home.checkinSuccessTitle'),
          content: t('home.checkinSuccess', { n: data?.amount ?? 0 }),
          tone: 'success',
        })
      } catch (error) {
        if (isSettled(error)) return
        await load() // it may have gone through all the same, now or on another device
        // If that load fails as well, `done` is still false and the warning appears.
        if (done.value) return
        void askConfirm({
          ...answer,
          title: t('common.tips'),
          content: failureText(error, t('home.checkinFailed')),
          tone: 'warning',
        })
      }
    }),
  })
}
