import { CircleUserRound } from 'lucide-vue-next'
import { askConfirm } from '@/shell/dialogs'
import { openPage } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'

/** Deliberately not translated, like the service's own messages. */
const question = '登录后可进行关注、评论等互动，是否前往登录？'

/**
 * Guards an action that needs an account: `if (!(await requireLogin())) return`. A visitor is offered the login page,
 * which opens `redirect` afterwards.
 */
export async function requireLogin({ content = '', redirect = '' } = {}): Promise<boolean> {
  if (userStore.isLoggedIn()) return true
  const confirmed = await askConfirm({
    icon: CircleUserRound,
    title: t('auth.pleaseLogin'),
    content: content || question,
    confirmText: t('auth.loginPa'),
  })
  if (confirmed) void openPage('pages/auth/login/index', { redirect })
  return false
}
