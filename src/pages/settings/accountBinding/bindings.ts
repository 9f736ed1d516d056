import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { useOauthCredentials } from '@/features/account/oauth'
import { getOauthProviders, type OauthProvider } from '@/platform/oauth'
import { onPageStale } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { ensureDone } from '@/utils/async/write'
import { useLoader } from '@/utils/async/loader'

/** `key` is the phone's name of a provider, `provider` the service's. */
const oauthBindProviders = [
  { key: 'qq', provider: 'qq', labelKey: 'auth.qqLogin' },
  { key: 'weixin', provider: 'wechat', labelKey: 'auth.wechatLogin' },
  { key: 'apple', provider: 'apple', labelKey: 'auth.appleLogin' },
] as const

export function useBindings() {
  const loading = ref(true)
  const available = useLoader(getOauthProviders)
  const fetchBound = async () =>
    (await api.user.oauthBindings()).data.filter(({ bound }) => bound).map(({ provider }) => provider)
  const bindings = useLoader(fetchBound, {
    onError: error => showFailure(error, t('settings.accountBindLoadFailed')),
  })
  void available.load()
  void bindings.load().then(() => (loading.value = false))
  onPageStale(bindings.load)

  /** The providers that are bound or that this phone offers. */
  const rows = computed(() =>
    oauthBindProviders
      .map(row => ({
        ...row,
        bound: !!bindings.data?.includes(row.provider),
      }))
      .filter(({ key, bound }) => bound || available.data?.includes(key)),
  )

  const busy = ref(false)
  const chosen = ref<OauthProvider>()
  const requestCredentials = useOauthCredentials(busy, 'settings.accountBindFail')

  async function bind(key: OauthProvider) {
    if (busy.value) return
    chosen.value = key
    const credentials = await requestCredentials(key)
    if (!credentials) return
    try {
      await ensureDone(api.user.oauthBindThird(credentials), async () =>
        (await fetchBound()).includes(credentials.provider),
      )
      showToast(t('settings.accountBindSuccess'), { icon: 'success' })
      await bindings.load()
    } catch (error) {
      showFailure(error, t('settings.accountBindFail'))
    }
    busy.value = false
  }

  /** The provider that is being bound. */
  const binding = computed(() => (busy.value ? chosen.value : undefined))
  return proxyRefs({ loading, rows, binding, bind })
}
