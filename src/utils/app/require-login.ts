import { CircleUserRound } from 'lucide-vue-next'
import { getCurrentScope, watch } from 'vue'
import { ApiError, handleUnauthorized } from '@/api/http'
import { askConfirm } from '@/shell/dialogs'
import { openPage, storedUrlOf, topPage, usePage } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { userStore } from '@/store/user'
import { t } from '@/texts'

/** Deliberately not translated, like the service's own messages. */
const question = '登录后可进行关注、评论等互动，是否前往登录？'

/** Offers the login page, which opens `redirect` afterwards. True when the visitor goes there. */
export async function offerLogin({ content = '', redirect = '' } = {}): Promise<boolean> {
  const confirmed = await askConfirm({
    icon: CircleUserRound,
    title: t('auth.pleaseLogin'),
    content: content || question,
    confirmText: t('auth.loginPa'),
  })
  if (confirmed) void openPage('pages/auth/login/index', { redirect })
  return confirmed
}

/** Guards an action that needs an account: `if (!(await requireLogin())) return`. A visitor gets `offerLogin`. */
export async function requireLogin(offer?: Parameters<typeof offerLogin>[0]): Promise<boolean> {
  if (userStore.isLoggedIn()) return true
  await offerLogin(offer)
  return false
}

/** For a page that has no `UiFailure` to say so: offers the login when it expires while the page is on top. */
export function useLoginExpiryOffer(redirect?: string) {
  const page = usePage()
  watch(userStore.isLoggedIn, isLoggedIn => {
    if (isLoggedIn || page !== topPage()) return
    void offerLogin({ content: t('errors.unauthorized'), redirect: redirect ?? storedUrlOf(page) })
  })
}

/**
 * For a page that is kept over a sign-in. Returns a function that shows a failure as a toast, or after a 401 offers
 * the login. It is silent once the calling component has gone.
 */
export function useFailureToast() {
  const page = usePage()
  const scope = getCurrentScope()!
  return (error: unknown, ...toast: Parameters<typeof showToast>) => {
    if (!scope.active) return
    const needsLogin = error instanceof ApiError && error.isUnauthorized && page === topPage()
    if (!needsLogin) return showToast(...toast)
    handleUnauthorized() // an upload leaves the expired token, with which the login page would close at once
    void offerLogin({ content: t('auth.loginToContinue') })
  }
}
