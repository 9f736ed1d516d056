import { CircleUserRound } from 'lucide-vue-next'
import { askConfirm } from '@/shell/dialogs'
import { sinceTap } from '@/shell/double-tap'
import { onAppEvent } from '@/shell/events'
import { currentLoading } from '@/shell/loading'
import { addHook, openPage, pageStack, topPage, type Page } from '@/shell/pages'
import { userStore } from '@/store/user'
import { t } from '@/texts'

const loginRoute = 'pages/auth/login/index'

/** Deliberately not translated, like the service's own messages. */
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

let declinedAt = -Infinity
const noteDeclined = () => void (declinedAt = performance.now())

/** Resolves when the open login page has closed: to true when the user is signed in. */
async function loginClosed(): Promise<boolean> {
  const isSameUser = rememberUser()
  const hooks = pageStack.findLast(({ route }) => route === loginRoute)?.hooks
  function end(resolve: () => void) {
    if (!isSignedIn()) noteDeclined() // before the page below shows again and sends its requests
    resolve()
  }
  if (hooks) await new Promise<void>(resolve => addHook(hooks.unload, () => end(resolve)))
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
  if (isAccepted) return openLogin({ isAwaited })
  if (!isSignedIn()) noteDeclined()
  return isSameUser()
}

// ---- a login that has expired ------------------------------------------------------------------------

/** How long after a tap a request counts as the user's. */
const tapMs = 5000
/** True while `inBackground` starts its requests. */
export let isInBackground = false

/** Marks the requests that `run` makes before it first waits: nobody tapped for them, so they never ask for a login. */
export function inBackground<T>(run: () => T): T {
  const before = isInBackground
  isInBackground = true
  try {
    return run()
  } finally {
    isInBackground = before
  }
}

/**
 * Whether the user waits for a request that is made now: they have just tapped, or a mask covers the page. One tap asks
 * for one login: after that was declined, nothing counts until the next tap.
 */
export const isAwaitedByUser = (): boolean =>
  !isInBackground &&
  !(sinceTap() > performance.now() - declinedAt) &&
  (!!currentLoading.value || sinceTap() < tapMs)

/** The login that all refused requests wait for, and the page that offers it. */
let renewal: { page?: Page; outcome: Promise<boolean> } | undefined

/** Whether the login or its offer is on screen. A notification may open another page over them. */
const isOffered = () => topPage()?.route === loginRoute || (!!renewal && renewal.page === topPage())

function renew(): Promise<boolean> {
  if (renewal && isOffered()) return renewal.outcome
  const page = topPage()
  const offer =
    page?.route === loginRoute
      ? loginClosed()
      : page?.record.login
        ? openLogin()
        : offerLogin({ content: t('errors.unauthorized') })
  // The question of a later page takes the place of an earlier one, and its answer counts for both.
  const outcome: Promise<boolean> = offer.then(
    isRenewed => isRenewed || (!!renewal && renewal !== started && renewal.outcome),
  )
  const started: typeof renewal = (renewal = { page, outcome })
  return outcome.finally(() => {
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
 * Takes a token that the service has refused, and waits until the login is renewed if the user may be asked for that.
 * The top page stays as it is. A page that needs a login opens the login page without a question, but not again after
 * that was declined, until the user taps.
 */
export async function renewLogin(
  token: string,
  isAwaited: boolean,
): Promise<'renewed' | 'declined' | 'unasked'> {
  if (token !== userStore.state.token) return 'renewed'
  const isRequired = !!topPage()?.record.login && !userStore.state.isExpired
  userStore.expire(token)
  if (!isAwaited && !isRequired && !isOffered()) return 'unasked'
  return (await renew()) ? 'renewed' : 'declined'
}
