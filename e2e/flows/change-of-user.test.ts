/*
 * Checks that a second user of the same browser meets nothing of the first, whether on screen or
 * in storage. The first user visits pages that show personal data and leaves drafts, a search and
 * a stored model behind, then leaves by signing out or by losing the login. The second user signs
 * in without a reload and visits those pages again while an observer collects any known trace. A
 * further test covers a home page preloaded before the change of user.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { sendMessage } from '../../service/messages/messages'
import { button, openApp, topPage, waitForPage } from '../support'
import type { Opened } from '../support/app'
import { signInByEmail } from '../support/captcha'
import { urlOf } from './routes'

/**
 * Visited by both users: for the first, each page must show a trace, and for the second, none may.
 * A page added here needs some text that the traces pattern matches.
 */
const personalPages = [
  'pages/world/vault/overview/index',
  'pages/world/murmur/index',
  'pages/message/index/index',
  'pages/world/user/index',
  'pages/world/group-rooms/index',
  'pages/world/story/editor/index',
  'pages/sound/vud/index',
  'pages/relation/index',
  'pages/world/growth/index/index',
] as const

/** Pages that show what the page before them has stored. */
const handOverPages = ['pages/message/notice/index', 'pages/world/group-chat/index'] as const

const storedKeys = (page: Page) => page.evaluate(() => Object.keys(localStorage))

async function signOut({ page, go }: Opened) {
  await go('/pages/world/user/index')
  await button(page, '设置').click()
  await button(page, '退出登录').click()
}

/**
 * The login ends on the service's side here, so the app's own sign-out steps do not run. The login
 * page is reached through the button of the page opened next.
 */
async function letLoginExpire({ page, service, go }: Opened) {
  service.user.cancelled = true
  await go('/pages/wa/detail/index')
  await button(topPage(page), '登录').click()
}

test.each([
  ['signed out', signOut, 'pages/home/index/index'],
  ['lost the login', letLoginExpire, 'pages/home/index/index'],
])('the next user finds nothing of one who has %s', async (_, leave, firstPage) => {
  const app = await openApp()
  const { page, service, go } = app
  sendMessage(service, service.user.id, { type: 2, sourceType: 'notice', title: '退款已到账' })
  const traces = /栗子|月见|松烟|退款已到账|拾光人形|下午茶|枕边故事|红星影院|静水流深/
  await page.getByRole('heading', { name: '月见' }).waitFor()
  for (const route of personalPages) {
    await go(urlOf(route))
    await waitForPage(page, route)
    // Proves that the pattern can catch this page's data; otherwise its absence later would mean
    // nothing.
    await topPage(page).getByText(traces).first().waitFor()
  }
  await go('/pages/message/index/index')
  await topPage(page).getByText('退款已到账').click()
  await waitForPage(page, 'pages/message/notice/index')
  await go(urlOf('pages/world/group-rooms/index'))
  await button(topPage(page), /^下午茶/).click()
  await waitForPage(page, 'pages/world/group-chat/index')
  await button(topPage(page), '改用文字输入').click()
  // The draft is never sent. It contains 月见, so a copy kept in storage would match the traces.
  await topPage(page).getByRole('textbox').fill('月见，明天见')
  await go(urlOf('diyVudPage/avatar/detail'))
  // Waits until the model is really stored, or its absence at the end would hold without any
  // clearing.
  await expect.poll(() => storedKeys(page), { timeout: 60_000 }).toContain('avatar_unity_model_payload')
  await go('/pages/world/index/index')
  await button(page, '搜索').click()
  await topPage(page).getByRole('textbox').fill('松烟')
  await page.keyboard.press('Enter')

  // The public original of 松烟, which the relation page would offer to everybody.
  allAgents(service).find(({ agentId }) => agentId === '3003')!.publishStatus = 2
  await leave(app)
  await signInByEmail(page, service, 'minor@quenvale.test')
  await waitForPage(page, firstPage)
  // A cached record may show only until the response replaces it.
  const seen = await page.evaluateHandle(source => {
    // Gathers text over time, since a trace that flashes up and is replaced would escape a look at
    // the end. The set lives in the document and would be lost on a reload.
    const seen = new Set<string>()
    const look = () =>
      document.body.textContent.match(new RegExp(source, 'g'))?.forEach(text => seen.add(text))
    // Observing starts before the first look, so no change can slip in between the two.
    new MutationObserver(look).observe(document.body, { childList: true, characterData: true, subtree: true })
    look()
    return seen
  }, traces.source)
  for (const route of [...personalPages, ...handOverPages, 'pages/home/index/index'] as const) {
    await go(route === 'pages/message/notice/index' ? `/${route}` : urlOf(route))
    await waitForPage(page, route)
    // With the skeletons gone the page has its data, and a late response cannot add a trace after
    // the check has moved on.
    await expect.poll(() => topPage(page).locator('.ui-skeleton').count()).toBe(0)
  }
  expect(await seen.evaluate(seen => [...seen])).toEqual([])
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toMatch(traces)
  // Checked by its key, because the model's content need not hold any of the traced words.
  expect(await storedKeys(page)).not.toContain('avatar_unity_model_payload')
})

test("a home page that was preloaded for one user shows the next user's dolls", async () => {
  // The wait is set up in prepare, before the app opens, so the request cannot be missed. The
  // promise is kept here and not returned from prepare: openApp would otherwise wait for a request
  // that comes only once the app runs.
  let preloaded: Promise<unknown> | undefined
  const { page, service } = await openApp({
    route: '/pages/world/user/index',
    preload: true,
    // The home page has no chunk of its own; this one is preloaded after it.
    prepare: async page => void (preloaded = page.waitForRequest('**/assets/murmur-*.js')),
  })
  await preloaded
  await button(page, '设置').click()
  await button(page, '退出登录').click()
  await signInByEmail(page, service, 'minor@quenvale.test')
  await waitForPage(page, 'pages/home/index/index')
  await expect.poll(() => topPage(page).locator('.ui-skeleton').count()).toBe(0)
  expect(await topPage(page).textContent()).not.toContain('月见')
})
