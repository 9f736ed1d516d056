import { CircleUserRound } from 'lucide-vue-next'
import { askConfirm } from '@/shell/dialogs'
import { onAppEvent } from '@/shell/events'
import { addHook, openPage, pageStack, topPage, type Page } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'
import { isLoginMissing, isSettled, settled, type ApiError } from './errors'

const loginRoute = 'pages/auth/login/index'

/** Deliberately not translated. */
const question = '登录后可进行关注、评论等互动，是否前往登录？'

const callers = new WeakSet<Page>()

/** Whether something on this page goes on after the login. */
export const isAwaitingLogin = (page: Page) => callers.has(page)

/** Whether a user is signed in whose login has not expired, as far as the app knows. */
export const isSignedIn = () => userStore.isLoggedIn() && !userStore.state.isExpired

/** Returns whether a user is signed in by then, and no other one than now. */
function rememberUser() {
  const user = userStore.loginNumber()
  return () => isSignedIn() && user === userStore.loginNumber()
}

/** Resolves when the open login page has closed: to true when the user is signed in. */
async function loginClosed(): Promise<boolean> {
  const isSameUser = rememberUser()
  const hooks = pageStack.findLast(({ route }) => route === loginRoute)?.hooks
  if (hooks) await new Promise<void>(resolve => addHook(hooks.unload, resolve))
  return isSameUser()
}

/**
 * Opens the login page over the open ones, which keep their state. True when a user is signed in afterwards; false when
 * that is somebody else than before, for whom nothing may go on. When nothing waits for the login, a visitor's page
 * loads anew.
 */
export async function openLogin({ isAwaited = true } = {}): Promise<boolean> {
  const caller = topPage()
  await openPage(loginRoute)
  if (caller && isAwaited) callers.add(caller)
  const result = await loginClosed()
  if (caller) callers.delete(caller)
  return result
}

/** Asks first, then opens the login page. A login on another page answers the question too. Ends like `openLogin`. */
export async function offerLogin({ content = question, isAwaited = true } = {}): Promise<boolean> {
  const isSameUser = rememberUser()
  let stop = () => {}
  const signedIn = new Promise<void>(resolve => (stop = onAppEvent('user-login', resolve)))
  const options = {
    icon: CircleUserRound,
    title: t('auth.pleaseLogin'),
    content,
    confirmText: t('auth.loginPa'),
  }
  const isAccepted = await askConfirm(options, signedIn)
  stop()
  return isAccepted ? openLogin({ isAwaited }) : isSameUser()
}

// ---- a login that has expired ------------------------------------------------------------------------

/** The login that all refused requests wait for, and the page that offers it. */
let renewal: { page?: Page; outcome: Promise<boolean> } | undefined

/** Whether the login or its offer is on screen. A notification may open another page over them. */
const isOffered = () => topPage()?.route === loginRoute || (!!renewal && renewal.page === topPage())

function offerRenewal(page?: Page): Promise<boolean> {
  if (page?.route === loginRoute) return loginClosed()
  return page?.record.login ? openLogin() : offerLogin({ content: t('errors.unauthorized') })
}

function renew(): Promise<boolean> {
  if (renewal && isOffered()) return renewal.outcome
  const page = topPage()
  const offer = offerRenewal(page)
  const started = (renewal = { page, outcome: offer })
  // The question of a later page takes the place of an earlier one, and its answer counts for both.
  started.outcome = offer.then(
    isRenewed => isRenewed || (!!renewal && renewal !== started && renewal.outcome),
  )
  return started.outcome.finally(() => {
    if (renewal === started) renewal = undefined
  })
}

/**
 * Guards an action that needs an account: `if (!(await requireLogin())) return`. A visitor, or a user whose login has
 * expired, is offered the login, and the action goes on after it, unless the user has gone on to another page.
 */
export async function requireLogin(offer?: Parameters<typeof offerLogin>[0]): Promise<boolean> {
  if (isSignedIn()) return true
  const page = topPage()
  return (await (userStore.isLoggedIn() ? renew() : offerLogin(offer))) && page === topPage()
}

/**
 * For a read with which a change begins, such as a look at what is stored: with an expired login it asks for a new one,
 * as the change would, and reads again.
 */
export async function readForChange<Data>(read: () => Promise<Data>): Promise<Data> {
  try {
    return await read()
  } catch (error) {
    if (!userStore.state.isExpired || !isLoginMissing(error) || isSettled(error)) throw error
    if (!(await renew())) throw settled(error as ApiError)
    return read()
  }
}

/** For each page that needs a login, the token for whose refusal it has opened the login page. */
const refusedTokens = new WeakMap<Page, string>()

/**
 * Takes a token that the service has refused, and returns whether there is a new one. A request that `asks` for a login
 * waits for it, and the others only if it is offered already. The top page stays as it is. One that needs a login opens
 * the login page by itself, once for each token.
 */
export async function renewLogin(token: string, asks: boolean): Promise<boolean> {
  if (token !== userStore.state.token) return true
  userStore.expire(token)
  const page = topPage()
  const isRequired = !!page?.record.login && refusedTokens.get(page) !== token
  if (isRequired) refusedTokens.set(page, token)
  return (asks || isRequired || isOffered()) && renew()
}
