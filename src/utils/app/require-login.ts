import { CircleUserRound } from 'lucide-vue-next'
import { askConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'

/** Stands like this in every language, as the service's own sentences do. */
const question = '登录后可进行关注、评论等互动，是否前往登录？'

/**
 * Guards what needs an account: `if (!(await requireLogin())) return`. A visitor is asked, and on a yes the login
 * page opens; with `redirect` it leads on to that page afterwards.
 */
export async function requireLogin({ content = '', redirect = '' } = {}): Promise<boolean> {
  if (userStore.isLoggedIn()) return true
  const yes = await askConfirm({
    icon: CircleUserRound,
    title: t('auth.pleaseLogin'),
    content: content || question,
    confirmText: t('auth.loginPa'),
  })
  if (yes) void openPage('pages/auth/login/index', { redirect })
  return false
}
