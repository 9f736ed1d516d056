import type { LoginRecord } from '@/api/modules/user'
import { attribution } from '@/features/attribution'
import type { RegisterMethod } from '@/features/attribution/juliang-convert'
import { readStorage, removeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { openPageUrl, relaunchPage } from '@/shell/pages'
import { entryRoute } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { userStore, type UserInfo } from '@/store/user'
import { refreshUserInfo } from '@/utils/app/session'

export function getLoginToken({ token, tokenInfo, accessToken }: LoginRecord): string {
  return (
    (typeof token === 'object' && token?.token) ||
    tokenInfo?.token ||
    (typeof token === 'string' && token) ||
    accessToken ||
    ''
  )
}

export const getLoginUserInfo = (record: LoginRecord): UserInfo | undefined =>
  record.userInfo ?? record.user ?? record.profile ?? (record.id || record.userId ? record : undefined)

/** The stored token, or ''. Older versions of the app stored it inside a JSON string. */
export function storedToken(): string {
  const { token } = userStore.state
  if (!token.startsWith('{')) return token
  let inner = ''
  try {
    inner = JSON.parse(token).token ?? ''
  } catch {}
  if (inner) userStore.setToken(inner)
  return inner
}

/** The invite code, stored until a sign-in has sent it to the service. */
export const keptInviteCode = (): string => String(readStorage('inviteCode') ?? '')

/**
 * Runs after every successful sign-in, shows `welcome` as a toast and reports a new account by its `method`. Returns
 * false, with nobody signed in, when the response has no token.
 */
export async function completeSignIn(
  record: LoginRecord | null | undefined,
  { method, welcome }: { method: RegisterMethod; welcome?: string },
): Promise<boolean> {
  const token = getLoginToken(record ?? {})
  if (!token) return false
  removeStorage('inviteCode')
  userStore.setToken(token)
  const known = getLoginUserInfo(record!)
  if (known) userStore.setUserInfo(known)
  if (welcome) showToast(welcome, { icon: 'success' })
  await refreshUserInfo()
  attribution(report => {
    report.signedIn()
    if (record?.newlyRegistered === true) report.registered(method)
  })
  emitAppEvent('user-login')
  return true
}

/** Opens the `redirect` page, or the home page if there is none or it is invalid. */
export async function leaveSignIn(redirect = '') {
  if (!redirect || !(await openPageUrl(redirect, { relaunch: true }))) await relaunchPage(entryRoute)
}
