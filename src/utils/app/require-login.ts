import { CircleUserRound } from 'lucide-vue-next'
import { watch } from 'vue'
import { askConfirm } from '@/shell/dialogs'
import { openPage, storedUrlOf, topPage, usePage } from '@/shell/pages'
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
