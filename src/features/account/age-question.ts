import { computed, ref } from 'vue'
import { api } from '@/api'
import { updateDialog } from '@/features/update/app-update'
import { openPage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { succeeds } from '@/utils/app/failure'

// Both hold a login token, so that neither carries over to another account.
const askedFor = ref<string>()
let settledFor: string | undefined
let checking = false

/** The question waits while an update is offered. */
export const isAgeQuestionOpen = computed(
  () => askedFor.value === userStore.state.token && !updateDialog.updateInfo,
)
export const isSendingAge = ref(false)

async function isSettled(): Promise<boolean> {
  const { data: config } = await api.user.getPubConfig()
  if (!config?.loginAgeConfirmationEnabled) return true
  const { data: status } = await api.soundReproduction.getIdentityStatus()
  if (status?.ageConfirmed) return true
  if (status?.verified) api.user.confirmAge().catch(() => {})
  return !!status?.verified
}

/** Asks a signed-in user for their age when the service wants to know it. */
export async function checkAgeConfirmation() {
  const { token } = userStore.state
  if (!token || checking || token === settledFor || token === askedFor.value) return
  checking = true
  try {
    if (await isSettled()) settledFor = token
    else askedFor.value = token
  } catch {
    // The next show of the home page checks again.
  }
  checking = false
}

/** Leads to the identity verification; the next check shows whether the user has passed it. */
export async function confirmAdult() {
  askedFor.value = undefined
  await openPage('pages/world/user/index', { identityAuth: 1 })
}

export async function confirmMinor() {
  if (isSendingAge.value) return
  isSendingAge.value = true
  if (await succeeds(api.user.confirmAge({ minor: true }), t('common.fail'))) {
    settledFor = askedFor.value
    askedFor.value = undefined
  }
  isSendingAge.value = false
}
