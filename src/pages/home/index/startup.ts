import { proxyRefs, ref, shallowRef } from 'vue'
import { api } from '@/api'
import type { AppUpdateInfo } from '@/api/modules/user'
import { openExternal } from '@/platform/external'
import { readStorage, writeStorage } from '@/platform/storage'
import { useAppEvent } from '@/shell/events'
import { openPageUrl, usePage } from '@/shell/pages'
import { splitPageUrl } from '@/shell/url'
import { userStore } from '@/store/user'
import { checkAppUpdate, offerAppUpdate } from '@/features/update/app-update'
import {
  isExternalTarget,
  isPopupConfigShowable,
  toPagePath,
  type NewAppUserLoginPopupConfig,
} from '@/features/onboarding/login-popup'
import { exclusive } from '@/utils/async/exclusive'
import { useTimer } from '@/utils/async/timer'

/** The start-up pop-ups, one at a time: the introduction, then an update, then the login promotion. */
export function createStartup() {
  const { route } = usePage()
  const isNewDevice = !readStorage('hasLoggedInBefore') && !readStorage('hasWatchedNewUserOnboarding')
  const shown = ref<'onboarding' | 'update' | 'login' | undefined>(isNewDevice ? 'onboarding' : undefined)
  const loginPopup = shallowRef<unknown>()

  let update: AppUpdateInfo | null = null
  let checking = false
  const deadline = useTimer()

  async function next() {
    if (shown.value) return
    if (update) {
      update = null
      shown.value = 'update'
      await offerAppUpdate() // the user may have dismissed it on another page
      close()
    } else if (!checking) await invite()
  }

  function close() {
    shown.value = undefined
    void next()
  }

  async function checkUpdate() {
    if (checking) return
    checking = true
    const end = () => {
      deadline.cancel()
      checking = false
      void next()
    }
    deadline.start(3000, end)
    const info = await checkAppUpdate()
    if (info && shown.value !== 'update') update = info
    end()
  }

  const mayInvite = () =>
    !userStore.isLoggedIn() &&
    !readStorage('hasLoggedInBefore') &&
    !readStorage('hasShownNewAppUserLoginPopup')

  const invite = exclusive(async () => {
    if (!mayInvite()) return
    try {
      const { data } = await api.user.getPubConfig()
      const config = data?.newAppUserLoginPopup
      if (isPopupConfigShowable(config) && !shown.value) {
        loginPopup.value = config
        shown.value = 'login'
      }
    } catch {
      // No invitation in this launch.
    }
  })

  function closeLoginPopup() {
    writeStorage('hasShownNewAppUserLoginPopup', true)
    close()
  }

  useAppEvent('APP_CHECK_UPDATE', checkUpdate)
  void checkUpdate()

  return proxyRefs({
    shown,
    loginPopup,
    finishOnboarding() {
      writeStorage('hasWatchedNewUserOnboarding', true)
      close()
    },
    closeLoginPopup,
    followLoginPopup({ targetUrl, targetType }: NewAppUserLoginPopupConfig) {
      closeLoginPopup()
      if (isExternalTarget(targetUrl, targetType)) return void openExternal(targetUrl.trim())
      const path = toPagePath(targetUrl)
      if (path && splitPageUrl(path).route !== route) void openPageUrl(path, { trusted: true })
    },
  })
}
