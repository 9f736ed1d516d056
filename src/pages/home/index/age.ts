import { ref } from 'vue'
import { api } from '@/api'
import { failureText } from '@/api/http'
import { openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'

/** Asks a signed-in user for their age when the service wants to know it. */
export function createAgeQuestion(isBlocked: () => boolean) {
  const open = ref(false)
  const busy = ref(false)
  let settled = false
  let checking = false

  async function isSettled(): Promise<boolean> {
    const { data: config } = await api.user.getPubConfig()
    if (!config?.loginAgeConfirmationEnabled) return true
    const { data: status } = await api.soundReproduction.getIdentityStatus()
    if (status?.ageConfirmed) return true
    if (status?.verified) api.user.confirmAge().catch(() => {})
    return !!status?.verified
  }

  return {
    open,
    busy,
    async check() {
      if (!userStore.isLoggedIn() || settled || checking || open.value || isBlocked()) return
      checking = true
      try {
        settled = await isSettled()
        open.value = !settled
      } catch {
        // The next show of the page asks again.
      }
      checking = false
    },
    /** The user proves it; whether they did shows when they come back. */
    confirmAdult() {
      open.value = false
      void openPage('pages/world/user/index', { identityAuth: 1 })
    },
    async confirmMinor() {
      if (busy.value) return
      busy.value = true
      try {
        await api.user.confirmAge({ minor: true })
        settled = true
        open.value = false
      } catch (error) {
        showToast(failureText(error, t('common.fail')), { icon: 'error' })
      }
      busy.value = false
    },
  }
}
