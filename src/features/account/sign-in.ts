import { api } from '@/api'
import { readStorage, removeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import { openPageUrl, relaunchPage } from '@/shell/pages'
import { entryRoute } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { userStore, type UserInfo } from '@/store/user'

/** What the service answers to an accepted sign-in, in every form that it has had. */
export interface LoginRecord extends UserInfo {
  token?: string | { token?: string }
  tokenInfo?: { token?: string }
  accessToken?: string
  userInfo?: UserInfo
  user?: UserInfo
  profile?: UserInfo
  /** The sign-in created the account. */
  newlyRegistered?: boolean
}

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

/** The login of an earlier run, empty for none. An older app kept it as a JSON text around the token. */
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

/** The invitation that brought this user; it waits here until a sign-in has carried it to the service. */
export const keptInviteCode = (): string => String(readStorage('inviteCode') ?? '')

/**
 * The steps after every accepted sign-in, on whatever page it happened; `welcome` is what the user reads meanwhile.
 * False when the reply held no token, so that nobody is signed in.
 */
export async function completeSignIn(
  record: LoginRecord | null | undefined,
  welcome?: string,
): Promise<boolean> {
  const token = getLoginToken(record ?? {})
  if (!token) return false
  removeStorage('inviteCode')
  userStore.setToken(token)
  const known = getLoginUserInfo(record!)
  if (known) userStore.setUserInfo(known)
  if (welcome) showToast(welcome, { icon: 'success' })
  try {
    const { data } = await api.user.getUserInfo()
    if (data) userStore.setUserInfo(data)
  } catch (error) {
    console.warn('[sign-in] user record not loaded', error)
  }
  emitAppEvent('user-login')
  return true
}

/** Opens the page that asked for the sign-in, or the home page when none did or its address leads nowhere. */
export async function leaveSignIn(redirect = '') {
  if (!redirect || !(await openPageUrl(redirect, { relaunch: true }))) await relaunchPage(entryRoute)
}
