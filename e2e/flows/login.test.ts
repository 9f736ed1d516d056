/*
 * Checks how the app gets a user to the login page and what happens afterwards. The visits run one
 * path for visitors and for users whose login has expired: open a page, tap something that needs a
 * login, sign in by email, then find what belongs to the user. The other tests leave the login
 * page without signing in, or let the service refuse the first request for the user after a login.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, dialog, openApp, requestsTo, tab, topPage, waitForPage } from '../support'
import { signInByEmail } from '../support/captcha'

const loginPage = 'pages/auth/login/index'
const acceptOffer = (page: Page) => button(dialog(page, '请先登录'), '登录').click()

interface Visit {
  url: string
  /** The login has expired; by default, nobody is signed in. */
  isExpired?: boolean
  /** Taps what needs a login. */
  tap: (page: Page) => Promise<void>
  /** What the user finds after the login, and a visitor does not. */
  find: (page: Page) => Promise<unknown>
}

/** Adopted before: the button opens the copy. */
const adoption: Visit = {
  url: '/pages/world/detail/index?id=3101',
  async tap(page) {
    await button(page, '领养').click()
    await acceptOffer(page)
  },
  find: page => waitForPage(page, 'homeCom/role-config/index'),
}

const visits: Visit[] = [
  {
    url: '/',
    tap: page => button(page, '创建第一个娃娃').click(),
    find: page => button(page, '雕刻').waitFor(),
  },
  {
    url: '/pages/world/index/index',
    async tap(page) {
      await tab(page, '关注').click()
      await acceptOffer(page)
    },
    find: page => tab(page, '关注', true).waitFor(),
  },
  {
    url: '/pages/world/index/index',
    async tap(page) {
      await button(page, '新建').click()
      await button(page, /^新建剧本/).click()
    },
    find: page => waitForPage(page, 'pages/world/story/new/index'),
  },
  adoption,
  { ...adoption, isExpired: true },
  {
    url: '/pages/user/profile/index',
    tap: acceptOffer,
    find: page => button(page, '编辑').waitFor(),
  },
  {
    url: '/pages/wa/detail/index',
    isExpired: true,
    tap: page => button(page, '登录').click(),
    find: page => page.getByText('+10,800').waitFor(),
  },
  {
    url: '/pages/sound/vud/mix',
    isExpired: true,
    async tap(page) {
      await button(page, /^选择音色/).click()
      await button(page, '登录').click()
    },
    find: page => page.getByText('最多 3 个音色').waitFor(),
  },
]

test.each(visits)('after a login, $url shows the own data', async ({ url, isExpired, tap, find }) => {
  const { page, service } = await openApp({
    route: url,
    signedIn: !!isExpired,
    storage: { hasLoggedInBefore: true },
    async prepare(_, { port, state, user }) {
      // Adopts the doll directly at the service, with a token of its own, before the app opens.
      // This is what lets the adoption visits land on the existing copy after the login.
      const headers = { Authorization: `Bearer ${state.signIn(user)}`, 'Content-Type': 'application/json' }
      const adoption = `http://localhost:${port}/chat/agent/word/copy/3101`
      await fetch(adoption, { method: 'POST', headers, body: JSON.stringify({ agentName: '樱时' }) })
      // Has to come after the adoption, which still needs its token. With the service's tokens
      // emptied, an app opened with `signedIn` holds one that gets refused.
      state.tokens.clear()
    },
  })
  // The first refused request reveals that the login has expired.
  if (isExpired) await expect.poll(() => requestsTo(service, 'POST /user/time-zone').length).toBe(1)
  // Lets the requests of the start settle, so that the tap and not a late reply leads to the
  // login.
  await page.waitForLoadState('networkidle')
  await tap(page)
  await waitForPage(page, loginPage)
  await signInByEmail(page, service, service.user.email)
  await find(page)
})

test.each<[string, (string | RegExp)[], string]>([
  ['/', [/^绑定/], 'arrow'],
  ['/', [/^绑定/], 'system back'],
  ['/', [/^签到/, '登录'], 'arrow'],
  ['/homeCom/role-config/index?agentId=2001', ['保存配置'], 'arrow'],
  ['/homeCom/role-config/index?agentId=2001', ['保存配置'], 'system back'],
])('on %s, after a tap on %s, an expired login is declined once by the %s', async (url, taps, way) => {
  const { page, service } = await openApp({ route: url })
  // The last request of a start. Refused, it would open the login before the tap.
  await expect.poll(() => requestsTo(service, 'GET /user/usage/quota').length).toBe(1)
  // Expires the login while the app is open, so the app learns of it only from the next request
  // that it sends.
  service.state.tokens.clear()
  for (const name of taps) await button(page, name).click()
  await waitForPage(page, loginPage)
  const pages = () => page.evaluate((): string[] => history.state.pages)
  // The login page is the last entry of the page stack, so cutting it off leaves what must remain:
  // a stack of home and login gives just home.
  const below = (await pages()).slice(0, -1)
  await (way === 'arrow' ? button(topPage(page), '返回').click() : page.goBack())
  await expect.poll(pages).toEqual(below)
  await page.waitForLoadState('networkidle')
  // Looks again once the network is quiet. A login page that a late refusal opens for a second
  // time would slip past the poll above, which stops at the first match.
  expect(await pages()).toEqual(below)
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('a login goes on although the service does not know the new token at first', async () => {
  const { page, service } = await openApp({ route: `/${loginPage}`, signedIn: false })
  // Queued before the login, so that the refusal meets the first request for the user that follows
  // it.
  service.next('GET /user/info', { code: 401, msg: '登录已过期' })
  await signInByEmail(page, service, service.user.email)
  await waitForPage(page, 'pages/home/index/index')
  await button(page, '雕刻').waitFor()
})
