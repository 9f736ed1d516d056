import { expect, test } from 'vitest'
import { fingerOn, openApp, topPage, waitForTransient } from '../support'
import { topRoute } from './support'

const helpChunk = '**/assets/help-*.js'
/** As if the app had just used its one reload. */
const justReloaded = () => ({ codeReloadedAt: Date.now() })

test.each([
  ['the entry script', '**/assets/index-*.js'],
  ['the first page', helpChunk],
])('the start offers a retry when %s does not load', async (_, chunk) => {
  const { page } = await openApp({
    link: '/pages/help/index',
    storage: justReloaded(),
    prepare: page => page.route(chunk, route => route.abort()),
  })
  const retry = page.getByRole('button', { name: '重试' })
  await retry.waitFor()
  await page.unroute(chunk)
  await retry.click()
  await expect.poll(topRoute(page)).toBe('pages/help/index')
})

test('after a new deploy the app reloads into the page that was asked for', async () => {
  const { page } = await openApp({ route: '/pages/world/user/index' })
  await page.route(helpChunk, route => route.fulfill({ status: 404 }), { times: 1 })
  await page.getByRole('button', { name: '设置' }).click()
  await page.getByRole('button', { name: '帮助与反馈' }).click()
  await page.locator('[data-route="pages/help/index"]').waitFor()
  await page.goBack()
  await expect.poll(topRoute(page)).toBe('pages/world/user/index')
})

test('a preload that fails goes unnoticed, and its page still opens', async () => {
  let refused: Promise<unknown> | undefined
  const { page } = await openApp({
    preload: true,
    async prepare(page) {
      refused = page.waitForEvent('requestfailed', request => request.url().includes('/assets/chat-'))
      await page.route('**/assets/chat-*.js', route => route.abort(), { times: 1 })
    },
  })
  await refused
  expect(await page.getByText('网络连接失败').count()).toBe(0)
  await page.getByRole('button', { name: '和 TA 聊天' }).click()
  await page.locator('[data-route="pages/world/chat/index"]').waitFor()
})

test('a dialog of the home page opens as soon as its code can be loaded', async () => {
  const { page } = await openApp({
    storage: justReloaded(),
    async prepare(page) {
      await page.clock.install()
      await page.route('**/assets/HomeLayers-*.css', route => route.abort(), { times: 1 })
    },
  })
  const failure = page.waitForEvent('requestfailed', request => request.url().includes('/HomeLayers-'))
  await page.getByRole('button', { name: '新娃到家' }).click()
  await failure
  await expect
    .poll(
      async () => (
        await page.clock.fastForward(5000),
        page.getByRole('dialog', { name: '新娃到家' }).count()
      ),
    )
    .toBe(1)
})

test('"send code" says so and works again when the captcha does not load, also during a preload', async () => {
  let preloading: Promise<unknown> | undefined
  const { page } = await openApp({
    route: '/pages/auth/login/index',
    signedIn: false,
    preload: true,
    storage: justReloaded(),
    async prepare(page) {
      preloading = page.waitForRequest('**/assets/retrievePassword-*.js')
      await page.route('**/assets/retrievePassword-*.js', () => {}) // never answered
      await page.route('**/assets/CaptchaLayer-*.js', route => route.abort())
    },
  })
  await preloading
  await page.getByPlaceholder('请输入手机号码').fill('13900139000')
  const send = page.getByRole('button', { name: '发送验证码' })
  await Promise.all([waitForTransient(page, '[role=alert]', '网络连接失败'), send.click()])
  await send.click({ trial: true })
})

test('the advertising reporters fail to load unnoticed', async () => {
  let logged: Promise<unknown> | undefined
  const { page } = await openApp({
    phone: 'iphone',
    storage: justReloaded(),
    async prepare(page) {
      logged = page.waitForEvent('console', message => message.text().startsWith('[attribution]'))
      await page.route('**/assets/events-*.js', route => route.abort())
    },
  })
  await logged
  await page.evaluate(() => new Promise(resolve => setTimeout(resolve)))
  expect(await page.getByText('网络连接失败').count()).toBe(0)
})

test('a back swipe to a page that cannot load says so and leaves the app usable', async () => {
  const { page, go } = await openApp({ route: '/pages/help/index', storage: justReloaded() })
  await go('/pages/Regarding/index')
  await topPage(page).getByText('关于我们').waitFor()
  await page.route(helpChunk, route => route.abort())
  await page.reload()
  await topPage(page).getByText('关于我们').waitFor()
  const message = waitForTransient(page, '[role=alert]', '网络连接失败')
  const touch = await fingerOn(page)
  await touch('touchStart', { x: 4, y: 400 })
  for (let x = 24; x < 320; x += 40) await touch('touchMove', { x, y: 400 })
  await touch('touchEnd')
  await message
  await topPage(page).getByRole('button', { name: '返回' }).click({ trial: true })
})
