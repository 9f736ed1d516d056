import { ref, type Ref } from 'vue'
import { api } from '@/api'
import { failureText, type Envelope } from '@/api/http'
import {
  getOauthProviders,
  MissingCredential,
  requestOauthCredentials,
  type OauthProvider,
} from '@/platform/oauth'
import { onPageShow, openPage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { localeStore } from '@/store/locale'
import { t } from '@/texts'
import { savePrivacyConsent } from '@/features/account/privacy-consent'
import { keptInviteCode, type LoginRecord } from '@/features/account/sign-in'
import { useTimer } from '@/utils/async/timer'

interface Form {
  busy: Ref<boolean>
  agreed: Ref<boolean>
  redirect: string
  /** The end that every sign-in has in common. */
  finish: (reply: Envelope<LoginRecord>, failure: string) => Promise<void>
}

/** Sign-in with an account that the user has elsewhere. */
export function useOauth({ busy, agreed, redirect, finish }: Form) {
  const providers = ref<OauthProvider[]>([])
  void getOauthProviders().then(list => (providers.value = list))
  /** Waits for the user's yes to the documents. */
  const pending = ref<OauthProvider>()
  let asking = false
  const resume = useTimer()

  async function submit(credentials: object) {
    busy.value = true
    const failure = t('auth.oauthLoginFail')
    try {
      const reply = await api.user.oauthLogin({ ...credentials, inviteCode: keptInviteCode() })
      const { needBind, bindToken, nickname, token } = reply.data ?? {}
      if (reply.code !== 0 || !needBind) return await finish({ ...reply, data: token }, failure)
      busy.value = false
      await openPage('pages/auth/bindAccount/index', { bindToken, nickname, redirect })
    } catch (error) {
      busy.value = false
      showToast(failureText(error, failure), { icon: 'error' })
    }
  }

  async function handleOauthLogin(provider: OauthProvider) {
    if (busy.value || pending.value) return
    if (!agreed.value) {
      pending.value = provider
      return
    }
    savePrivacyConsent()
    busy.value = asking = true
    let credentials
    try {
      credentials = await requestOauthCredentials(provider, { locale: localeStore.state.locale })
    } catch (error) {
      const text = error instanceof MissingCredential ? error.message : t('auth.oauthLoginFail')
      showToast(text, { icon: 'error' })
    }
    asking = false
    resume.cancel()
    if (credentials) await submit(credentials)
    else busy.value = false
  }

  async function acceptOauthAgreement() {
    const provider = pending.value!
    pending.value = undefined
    agreed.value = true
    await handleOauthLogin(provider)
  }

  // Back from the provider's app, and still no answer: the user gave up there. Some phones never say so.
  onPageShow(() => {
    if (asking) resume.start(2000, () => (busy.value = asking = false))
  })

  return { providers, pending, handleOauthLogin, acceptOauthAgreement }
}
