import { failureText, isLoginMissing, isSettled } from '@/api/errors'
import { offerLogin } from '@/api/login'
import { showToast, type ToastOptions } from '@/shell/toast'
import { t } from '@/texts'
import { userStore } from '@/store/user'

/**
 * Says that something failed, with the service's reason or else `fallback`. A visitor who lacks a login is offered one
 * instead, and a user who has just declined it is told nothing.
 */
export function showFailure(error: unknown, fallback: string, options?: ToastOptions): void {
  if (isSettled(error)) return
  if (isLoginMissing(error) && !userStore.isLoggedIn())
    return void offerLogin({ content: t('auth.loginToContinue'), isAwaited: false })
  showToast(failureText(error, fallback), { icon: 'error', ...options })
}

/** Waits for a request whose reply nobody needs, and returns whether it succeeded. Says so if it failed. */
export async function succeeds(request: Promise<unknown>, fallback: string): Promise<boolean> {
  try {
    await request
    return true
  } catch (error) {
    showFailure(error, fallback)
    return false
  }
}
