import { getCurrentScope, type Ref } from 'vue'
import { MissingCredential, requestOauthCredentials, type OauthProvider } from '@/platform/oauth'
import { onPageShow } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { useTimer } from '@/utils/async/timer'

/**
 * Returns a function that asks a provider's app for credentials. It sets `busy`, which the caller resets after using
 * them; without credentials it has told the user why, and `busy` is false again.
 *
 * Some phones report nothing when the user just comes back, so `busy` ends 2 s later. A slow answer still counts, but
 * not after its page was closed, as when somebody else signs in, or while the page is busy with something newer.
 */
export function useOauthCredentials(busy: Ref<boolean>, failureKey: string) {
  const scope = getCurrentScope()!
  const resume = useTimer()
  let latest = { isAwaited: false }

  onPageShow(() => {
    if (latest.isAwaited) resume.start(2000, () => (busy.value = latest.isAwaited = false))
  })

  return async (provider: OauthProvider) => {
    const own = { isAwaited: true }
    latest = own
    const isOutdated = () => !scope.active || own !== latest || (!own.isAwaited && busy.value)
    busy.value = true
    try {
      const credentials = await requestOauthCredentials(provider, { locale: localeStore.state.locale })
      if (isOutdated()) return undefined
      busy.value = true
      return credentials
    } catch (error) {
      if (isOutdated() || !own.isAwaited) return undefined
      busy.value = false
      showToast(error instanceof MissingCredential ? error.message : t(failureKey), { icon: 'error' })
    } finally {
      if (own.isAwaited) resume.cancel()
      own.isAwaited = false
    }
  }
}
