import { ApiError, failureText } from '@/api/http'
import { storedUrlOf, topPage, type Page } from '@/shell/pages'
import { showToast } from '@/shell/toast'
import { t } from '@/texts'
import { offerLogin } from '@/utils/app/require-login'

/** Says why a play could not be started. A 401 on the shown page offers the login, which leads back to that page. */
export function reportStartFailure(error: unknown, page: Page) {
  if (error instanceof ApiError && error.isUnauthorized && page === topPage())
    void offerLogin({ content: t('story.loginToPlay'), redirect: storedUrlOf(page) })
  else showToast(failureText(error, t('story.startFail')))
}
