import { api } from '@/api'
import { ApiError, settled } from '@/api/errors'
import { isAwaitingLogin } from '@/api/login'
import type { LoginRecord } from '@/api/modules/user'
import { attribution } from '@/features/attribution'
import type { RegisterMethod } from '@/features/attribution/juliang-convert'
import { readStorage, removeStorage } from '@/platform/storage'
import { emitAppEvent } from '@/shell/events'
import {
  closeCoveredPages,
  goBack,
  openPageUrl,
  outdateCoveredPages,
  pageStack,
  relaunchPage,
  replacePage,
  returnBelow,
  topPage,
  type Page,
} from '@/shell/pages'
import { entryRoute } from '@/shell/routes'
import { showToast } from '@/shell/toast'
import { claimStories } from '@/store/unsaved-stories'
import { userStore, type UserInfo } from '@/store/user'
import { holdsUnsavedWork } from '@/utils/app/unsaved-pages'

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

/** The invite code, stored until a sign-in has sent it to the service. */
export const keptInviteCode = (): string => String(readStorage('inviteCode') ?? '')

/** The pages below the login page load anew, because a visitor's lack what belongs to the user. */
let wasVisitor = false

/**
 * Runs after every successful sign-in on `page` and shows `welcome` as a toast. Only one with a `method` is reported to
 * the advertising channels. Returns false, with nobody signed in, when the response has no token. When the user has left
 * the page meanwhile, it rejects with an error about which nothing is said.
 *
 * After an expired login, nothing of the former user's stays open for somebody else.
 */
export async function completeSignIn(
  page: Page,
  record: LoginRecord | null | undefined,
  { method, welcome }: { method?: RegisterMethod; welcome?: string } = {},
): Promise<boolean> {
  const token = getLoginToken(record ?? {})
  if (!token) return false
  removeStorage('inviteCode')
  // Not with a call that waits for a login when the service does not know the token yet.
  const reply = await api.user.getUserInfoOf(token).catch(() => undefined)
  const user = reply?.data ?? getLoginUserInfo(record!)
  if (page !== topPage()) throw settled(new ApiError(0, undefined, 'The login page was left'))
  wasVisitor = !userStore.isLoggedIn()
  if (!wasVisitor && !userStore.isSelf(user?.id ?? user?.userId)) {
    userStore.clearAuth()
    await closeCoveredPages()
  }
  userStore.setToken(token)
  if (user) userStore.setUserInfo(user)
  outdateCoveredPages()
  if (welcome) showToast(welcome, { icon: 'success' })
  claimStories()
  if (method)
    attribution(report => {
      report.signedIn()
      if (record?.newlyRegistered === true) report.registered(method)
    })
  emitAppEvent('user-login')
  return true
}

const loginRoute = 'pages/auth/login/index'
const openLoginPage = () => pageStack.findLast(({ route }) => route === loginRoute)

/** Leads from a new account or password to the login page. */
export async function continueToSignIn() {
  const index = pageStack.indexOf(openLoginPage()!)
  await (index < 0 ? replacePage(loginRoute) : goBack(pageStack.length - 1 - index))
}

/** Returns to the page from which the login was opened, else opens the `redirect` page or the home page. */
export async function leaveSignIn(redirect = '') {
  const login = openLoginPage()
  const fateOf = (page: Page) => {
    if (page.route === loginRoute) return 'close'
    return wasVisitor && !isAwaitingLogin(page) && !holdsUnsavedWork(page) ? 'renew' : 'keep'
  }
  if (!redirect && login && (await returnBelow(login, fateOf))) return
  if (!redirect || !(await openPageUrl(redirect, { relaunch: true }))) await relaunchPage(entryRoute)
}
