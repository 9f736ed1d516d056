import { ApiError, failureText } from '@/api/http'
import { offerLogin } from '@/api/login'
import { showToast, type ToastOptions } from '@/shell/toast'
import { t } from '@/texts'
import { userStore } from '@/store/user'

/** Whether the user knows already, so that nothing more is to be shown. */
export const isSettled = (error: unknown): boolean => error instanceof ApiError && error.isSettled

/**
 * Says that something failed, with the service's reason or else `fallback`. A visitor who lacks a login is offered one
 * instead, and a user who has just declined it is told nothing.
 */
export function showFailure(error: unknown, fallback: string, options?: ToastOptions): void {
  if (isSettled(error)) return
  if (error instanceof ApiError && error.isUnauthorized && !userStore.isLoggedIn())
    return void offerLogin({ content: t('auth.loginToContinue') })
  showToast(failureText(error, fallback), { icon: 'error', ...options })
}
