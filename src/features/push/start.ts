import { isAndroidPlatform } from '@/platform/host'
import { onAppEvent } from '@/shell/events'
import { userStore } from '@/store/user'
import { enablePushIfConsented } from './consent'
import { unregisterPush } from './registration'

/** Keeps the device's registration in step with the login. Called once, after the first screen. */
export function startPush() {
  const enable = () => void enablePushIfConsented()
  onAppEvent('user-login', enable)
  onAppEvent('user-logout', unregisterPush)
  // The permission may have been granted in the system settings meanwhile.
  if (isAndroidPlatform()) onAppEvent('app:show', enable)
  if (isAndroidPlatform() || userStore.isLoggedIn()) enable()
}
