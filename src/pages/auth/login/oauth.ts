/*
 * Takes a third-party sign-in from the choice of a provider to either the shared closing steps or
 * the page that binds an account. A choice made before consent is parked in `pending`, and
 * accepting the documents replays it. The provider's credentials then go to the service, whose
 * reply picks the way out. `busy` and `agreed` are refs of the caller's form, so changes made here
 * show there at once.
 */
import { ref, type Ref } from 'vue'
import { api } from '@/api'
import type { Envelope } from '@/api/errors'
import type { LoginRecord, OauthCredentials } from '@/api/modules/user'
import { useOauthCredentials } from '@/features/account/oauth'
import { getOauthProviders, type OauthProvider } from '@/platform/oauth'
import { useOpenPage } from '@/shell/pages'
import { t } from '@/texts'
import { showFailure } from '@/utils/app/failure'
import { savePrivacyConsent } from '@/features/account/privacy-consent'
import { keptInviteCode } from '@/features/account/sign-in'

interface Form {
  busy: Ref<boolean>
  agreed: Ref<boolean>
  redirect: string
  /** The steps that follow every kind of sign-in. */
  finish: (reply: Envelope<LoginRecord | undefined>, failure: string) => Promise<void>
}

/** OAuth sign-in. */
export function useOauth({ busy, agreed, redirect, finish }: Form) {
  const openPage = useOpenPage()
  const providers = ref<OauthProvider[]>([])
  void getOauthProviders().then(list => (providers.value = list))
  /** The provider that waits for the user's consent to the documents. */
  const pending = ref<OauthProvider>()
  const requestCredentials = useOauthCredentials(busy, 'auth.oauthLoginFail')

  async function submit(credentials: OauthCredentials) {
    const failure = t('auth.oauthLoginFail')
    try {
      const reply = await api.user.oauthLogin({ ...credentials, inviteCode: keptInviteCode() })
      // Despite its name, `token` is the login record that `finish` expects as `data`. A refused
      // reply goes to `finish` too, even if it asks for a binding.
      const { needBind, bindToken, nickname, token } = reply.data ?? {}
      if (reply.code !== 0 || !needBind) return await finish({ ...reply, data: token }, failure)
      // This way out skips `finish`, so the form is released here.
      busy.value = false
      await openPage('pages/auth/bindAccount/index', { bindToken, nickname, redirect })
    } catch (error) {
      busy.value = false
      showFailure(error, failure)
    }
  }

  async function handleOauthLogin(provider: OauthProvider) {
    // While one provider waits for consent, a second choice is dropped and cannot replace it.
    if (busy.value || pending.value) return
    if (!agreed.value) {
      pending.value = provider
      return
    }
    savePrivacyConsent()
    const credentials = await requestCredentials(provider)
    if (credentials) await submit(credentials)
  }

  async function acceptOauthAgreement() {
    const provider = pending.value!
    // Both refs must change before the replay: a provider still in `pending` would end it at once,
    // and without `agreed` it would be parked again.
    pending.value = undefined
    agreed.value = true
    await handleOauthLogin(provider)
  }

  return { providers, pending, handleOauthLogin, acceptOauthAgreement }
}
