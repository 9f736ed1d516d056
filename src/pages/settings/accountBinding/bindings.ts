import { computed, proxyRefs, ref } from 'vue'
import { api } from '@/api'
import { ApiError } from '@/api/http'
import { getOauthProviders, requestOauthCredentials, type OauthProvider } from '@/platform/oauth'
import { showToast } from '@/shell/toast'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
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
  const bindings = useLoader(async () => (await api.user.oauthBindings()).data, {
    onError: () => showToast(t('settings.accountBindLoadFailed'), { icon: 'error' }),
  })
  void available.load()
  void bindings.load().then(() => (loading.value = false))

  /** The providers that are bound or that this phone offers. */
  const rows = computed(() =>
    oauthBindProviders
      .map(row => ({
        ...row,
        bound: !!bindings.data?.some(one => one.provider === row.provider && one.bound),
      }))
      .filter(({ key, bound }) => bound || available.data?.includes(key)),
  )

  /** The provider that is being bound. */
  const binding = ref<OauthProvider>()

  async function bind(key: OauthProvider) {
    if (binding.value) return
    binding.value = key
    try {
      await api.user.oauthBindThird(await requestOauthCredentials(key, { locale: localeStore.state.locale }))
      showToast(t('settings.accountBindSuccess'), { icon: 'success' })
      await bindings.load()
    } catch (error) {
      const providerMessage = error instanceof ApiError ? '' : (error as Error | undefined)?.message
      showFailure(error, providerMessage || t('settings.accountBindFail'))
    }
    binding.value = undefined
  }

  return proxyRefs({ loading, rows, binding, bind })
}
