import type { LoginRecord } from '@/api/modules/user'
import { attribution } from '@/features/attribution'
import type { RegisterMethod } from '@/features/attribution/juliang-convert'
import { readStorage, removeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import {
  goBack,
  onPageShow,
  openPageUrl,
  pageStack,
  relaunchAround,
  relaunchPage,
  replacePage,
  storedUrlOf,
  usePage,
  type Page,
} from '@/shell/pages'
import { entryRoute } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { userStore, type UserInfo } from '@/store/user'
import { useLoginExpiryOffer } from '@/utils/app/require-login'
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
 * Runs after every successful sign-in and shows `welcome` as a toast. Only one with a `method` is reported to the
 * advertising channels. Returns false, with nobody signed in, when the response has no token.
 */
export async function completeSignIn(
  record: LoginRecord | null | undefined,
  { method, welcome }: { method?: RegisterMethod; welcome?: string } = {},
): Promise<boolean> {
  const token = getLoginToken(record ?? {})
  if (!token) return false
  removeStorage('inviteCode')
  userStore.setToken(token)
  const known = getLoginUserInfo(record!)
  if (known) userStore.setUserInfo(known)
  if (welcome) showToast(welcome, { icon: 'success' })
  await refreshUserInfo()
  if (method)
    attribution(report => {
      report.signedIn()
      if (record?.newlyRegistered === true) report.registered(method)
    })
  emitAppEvent('user-login')
  return true
}

/** Pages with unsaved work, and who did it; empty for a visitor. */
const workOwners = new WeakMap<Page, string>()

/** A sign-in closes every page. The calling page stays, unless its work is another user's. */
export function keepPageOverSignIn() {
  const page = usePage()
  // Opened after the login has expired, it still belongs to the owner of the work below it.
  workOwners.set(page, pageStack.map(below => workOwners.get(below)).findLast(Boolean) ?? '')
  onPageShow(() => {
    if (userStore.isLoggedIn()) workOwners.set(page, userStore.storageId())
  })
}

/** Keeps the calling page, and offers the login as soon as it expires. */
export function keepPageOverLoginExpiry() {
  keepPageOverSignIn()
  useLoginExpiryOffer('') // a redirect would open the page anew
}

/** Leads from a new account or password to the login page, which becomes the only page unless one is to be kept. */
export function continueToSignIn() {
  const login = 'pages/auth/login/index'
  if (!pageStack.some(page => workOwners.has(page))) return relaunchPage(login)
  return pageStack.at(-2)?.route === login ? goBack() : replacePage(login)
}

/** Opens the `redirect` page, else returns to a kept page, else opens the home page. */
export async function leaveSignIn(redirect = '') {
  const kept = pageStack.filter(page => ['', userStore.storageId()].some(id => id === workOwners.get(page)))
  if (!redirect && (await relaunchAround(kept))) return
  // A link can set `redirect`, so its `app` parameters count only if they are those of a page that is still open.
  const trusted = !userStore.hasUserChanged() && pageStack.some(page => storedUrlOf(page) === redirect)
  if (!redirect || !(await openPageUrl(redirect, { relaunch: true, trusted }))) await relaunchPage(entryRoute)
}
