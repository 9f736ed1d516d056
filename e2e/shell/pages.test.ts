import { expect, test } from 'vitest'
import { fingerOn, openApp, topPage } from '../support'
import { topRoute } from './support'

test('back, forward and reload follow the page stack', async () => {
  const { page, go } = await openApp()
  const route = topRoute(page)
  await expect.poll(route).toBe('pages/home/index/index')
  await go('/pages/Regarding/index')
  await expect.poll(route).toBe('pages/Regarding/index')
  await go('/pages/help/index')
  await expect.poll(route).toBe('pages/help/index')
  expect(page.url()).toContain('#/pages/help/index')
  await page.goBack()
  await expect.poll(route).toBe('pages/Regarding/index')
  await page.goForward()
  await expect.poll(route).toBe('pages/help/index')
  await page.reload()
  await expect.poll(route).toBe('pages/help/index')
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expect.poll(route).toBe('pages/Regarding/index')
  await page.goBack()
  await expect.poll(route).toBe('pages/home/index/index')
})

test('a link from outside carries only the parameters that its page allows', async () => {
  const { page, followLink } = await openApp({
    prepare: page =>
      page.addInitScript(() => {
        window.quenvaleHost = {
          launchArgument: 'vesmoro:///pages/world/chat/index?agentId=2001&msg=forged&agentName=forged',
        }
      }),
  })
  const route = topRoute(page)
  await expect.poll(route).toBe('pages/world/chat/index')
  expect(await page.evaluate(() => history.state.pages)).toEqual([
    '/',
    '/pages/world/chat/index?agentId=2001',
  ])

  // The same link once more: the page is there already.
  await page.evaluate(() => {
    window.quenvaleHost!.launchArgument = 'vesmoro:///pages/world/chat/index?agentId=2001'
    dispatchEvent(new Event('newintent'))
  })
  await followLink('/pages/nowhere/index')
  await page.getByText('当前版本不支持该功能，请更新').waitFor()
  expect(await page.getByText('forged').count()).toBe(0)
  await page.goBack()
  await expect.poll(route).toBe('pages/home/index/index')
})

test('a reload keeps the parameters that the app gave a page, though the URL does not show them', async () => {
  const { page } = await openApp({ route: '/pages/world/chat/index?agentId=2001&agentName=Mimi' })
  await topPage(page).getByText('Mimi').first().waitFor()
  await expect.poll(() => page.url()).toMatch(/index\?agentId=2001$/)
  await page.reload()
  await topPage(page).getByText('Mimi').first().waitFor()
})

test('the second tap of a double "back" does not reach the page below', async () => {
  const { page, go } = await openApp({ route: '/pages/Regarding/index' })
  await topPage(page).getByText('关于我们').waitFor()
  await go('/pages/help/index')
  await expect.poll(topRoute(page)).toBe('pages/help/index')
  await page.evaluate(() => {
    // Keeps the two taps close together however busy the machine is.
    const now = performance.now()
    performance.now = () => now
    Element.prototype.animate = new Proxy(Element.prototype.animate, {
      apply: (animate, element, [frames, timing]) => animate.call(element, frames, frames ? timing : 60_000),
    })
  })
  const back = (await topPage(page).getByRole('button', { name: '返回' }).boundingBox())!
  await page.touchscreen.tap(back.x + 20, back.y + 20)
  await expect.poll(topRoute(page)).toBe('pages/Regarding/index')
  await page.touchscreen.tap(back.x + 22, back.y + 18)
  await page.evaluate(() => new Promise(requestAnimationFrame))
  expect(await page.evaluate(() => history.state.pages)).toEqual(['/', '/pages/Regarding/index'])
  expect(await topRoute(page)()).toBe('pages/Regarding/index')
})

test.each([
  ['a token that is not a text', () => localStorage.setItem('token', '{"a":1}')],
  ['a foreign history state', () => history.replaceState({ pages: 3 }, '')],
  ['a history state with unknown routes', () => history.replaceState({ pages: [...'abcd'] }, '')],
])('the app starts despite %s', async (_, spoil) => {
  const { page } = await openApp({ route: '/pages/help/index' })
  await topPage(page).getByText('帮助与反馈').waitFor()
  await page.evaluate(spoil)
  await page.reload()
  await topPage(page).getByText('帮助与反馈').waitFor()
})

test('a swipe from the left edge closes a page, and the page below keeps its scroll position', async () => {
  const { page, go } = await openApp({
    route: '/pages/Regarding/index',
    context: { viewport: { width: 390, height: 600 } },
  })
  await topPage(page).getByText('关于我们').waitFor()
  const scrolled = () =>
    topPage(page)
      .locator('.page-scroll')
      .evaluate(scroller => scroller.scrollTop)
  await topPage(page)
    .locator('.page-scroll')
    .evaluate(scroller => scroller.scrollTo(0, 60))
  await go('/pages/wa/detail/index')
  await topPage(page).getByText('聊天消耗').first().waitFor()

  const touch = await fingerOn(page)
  const swipe = async (from: number, to: number, rise = 0) => {
    for (let x = from, y = 500; x <= to; x += 20, y -= rise)
      await touch(x === from ? 'touchStart' : 'touchMove', { x, y })
    await touch('touchEnd')
  }
  await swipe(100, 320) // not from the edge
  expect(await topRoute(page)()).toBe('pages/wa/detail/index')
  await swipe(100, 280, 40)
  await swipe(4, 320) // while the page still glides
  await expect.poll(topRoute(page)).toBe('pages/Regarding/index')
  expect(await scrolled()).toBe(60)
})

test('language and theme change at once and survive a restart; a user can log out', async () => {
  const { page } = await openApp({ route: '/pages/world/user/index' })
  await page.getByRole('button', { name: '语言' }).click()
  await page.getByRole('menuitemradio', { name: 'Русский' }).click()
  const settings = page.getByRole('button', { name: 'Настройки' })
  await settings.click()
  await page.getByRole('button', { name: 'Оформление День' }).click()
  await page.getByRole('button', { name: 'Оформление Ночь' }).waitFor()
  await page.goBack() // closes the settings, not the page
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.reload()
  await settings.click()
  await page.getByRole('button', { name: 'Оформление Ночь' }).waitFor()

  await page.getByRole('button', { name: 'Выйти' }).click()
  await expect.poll(topRoute(page)).toBe('pages/auth/login/index')
  expect(await page.evaluate(() => [localStorage.token, localStorage.locale])).toEqual([undefined, '"ru-RU"'])
})

test('the bottom bar leads to the main pages, marks unread items, and takes one tap at a time', async () => {
  const { page, service } = await openApp({ route: '/pages/world/user/index' })
  const bar = topPage(page).getByRole('navigation')
  await bar.getByRole('button', { name: '我的' }).locator('i').waitFor()
  await page.evaluate(() => {
    const [home, plans] = document.querySelectorAll<HTMLElement>('.page-view:not([aria-hidden]) nav button')
    plans.click()
    home.click()
  })
  await expect.poll(topRoute(page)).toBe('pages/avatar/index')
  await expect.poll(() => bar.locator('[aria-current]').textContent()).toBe('企划')
  expect(service.log.some(({ route }) => route === 'GET /app/murmur/unread-count')).toBe(true)
})
