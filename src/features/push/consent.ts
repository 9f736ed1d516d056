import { Bell, BellOff } from 'lucide-vue-next'
import { isAndroidPlatform } from '@/platform/host'
import {
  getNotificationPermission,
  hasNotificationPrompt,
  showNotificationPrompt,
  type NotificationPermission,
} from '@/platform/notifications'
import { openAppSettings } from '@/platform/permissions'
import { readStorage, writeStorage } from '@/platform/storage'
import { askConfirm } from '@/shell/dialogs'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { registerPush, unregisterPush } from './registration'

type PushPreference = 'enabled' | 'disabled' | 'unset'

/** Whether this phone may show notifications. What the service sends is a separate setting of the account. */
export interface PushState {
  /** The user's consent, which only Android asks for. */
  preference: PushPreference
  system: NotificationPermission
  enabled: boolean
}

const consentKey = 'pushNotificationConsent'
const askedKey = 'pushPermissionAsked'

function getPushPreference(): PushPreference {
  if (!isAndroidPlatform()) return 'enabled'
  const stored = readStorage(consentKey)
  return stored === 'enabled' || stored === 'disabled' ? stored : 'unset'
}

export async function getPushState(): Promise<PushState> {
  const system = await getNotificationPermission()
  const preference = getPushPreference()
  return { preference, system, enabled: preference === 'enabled' && system !== 'denied' }
}

const enablePush = () => writeStorage(consentKey, 'enabled')

export function disablePush() {
  writeStorage(consentKey, 'disabled')
  unregisterPush()
}

/** Registers the device if the user has consented. A permission that the system has already granted counts as consent. */
export async function enablePushIfConsented() {
  const { preference, system, enabled } = await getPushState()
  const isImplied = preference === 'unset' && system === 'authorized'
  if (isImplied) enablePush()
  if (enabled || isImplied) await registerPush()
}

/** Asks for the system's permission. `fromSettings`: declining to open the system settings keeps the consent. */
export async function requestPushEnable({ fromSettings = false } = {}): Promise<boolean> {
  const permission = await getNotificationPermission()
  const willPrompt = hasNotificationPrompt() && !readStorage(askedKey)
  if (permission === 'denied' && !willPrompt) {
    enablePush()
    const confirmed = await askConfirm({
      icon: BellOff,
      title: t('settings.pushSystemDeniedTitle'),
      content: t('settings.pushSystemDeniedContent'),
      confirmText: t('permission.goSettings'),
    })
    if (confirmed) openAppSettings()
    else if (!fromSettings) disablePush()
    return false
  }
  if (permission !== 'authorized' && hasNotificationPrompt()) {
    writeStorage(askedKey, '1')
    if (!(await showNotificationPrompt())) {
      disablePush()
      showToast(t('settings.pushNotEnabled'))
      return false
    }
  }
  enablePush()
  void enablePushIfConsented()
  return true
}

let isPromptOpen = false

/** Asks for the user's consent and then for the system's permission. Without `force` it asks only once. */
export async function promptPushConsent({ force = false } = {}): Promise<boolean> {
  if (!isAndroidPlatform() || !userStore.isLoggedIn()) return false
  const preference = getPushPreference()
  if (!force && preference !== 'unset') {
    void enablePushIfConsented()
    return preference === 'enabled'
  }
  if (isPromptOpen) return false
  isPromptOpen = true
  const confirmed = await askConfirm({
    icon: Bell,
    title: t('settings.pushConsentTitle'),
    content: t('settings.pushConsentContent'),
    confirmText: t('settings.pushEnable'),
    cancelText: t('settings.pushLater'),
  })
  isPromptOpen = false
  if (confirmed) return requestPushEnable()
  disablePush()
  return false
}
