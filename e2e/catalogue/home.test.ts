import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  bodiesOf,
  button,
  dragFrom,
  fingerOn,
  holdRequests,
  openApp,
  requestsTo,
  swipeFrom,
  tab,
  tapFor,
  topPage,
  waitForPage,
} from '../support'

const route = '/pages/avatar/index'
const card = (page: Page, name: string) => page.getByRole('button', { name })
const scroller = (page: Page) => topPage(page).locator('.page-scroll')

test('a visitor filters, searches and is asked to sign in for a submission; a late response is dropped', async () => {
  const { page, service } = await openApp({
    route,
    signedIn: false,
    storage: { hasWatchedNewUserOnboarding: true },
  })
  await card(page, '月下书房').waitFor()
  expect(await page.locator('.card-wall > :first-child button').nth(4).innerText()).toBe('补录企划')

  const release = await holdRequests(page, '**/bjd/plans', 1)
  await button(page, '6分').click()
  await button(page, '4分').click()
  await card(page, '樱时').waitFor()
  await Promise.all([page.waitForResponse('**/bjd/plans'), release()])
  await button(page, '补录企划').click()
  await page.getByText('登录后才能申请补录词条').waitFor()
  await button(page, '取消').click()
  expect(await card(page, '月下书房').count()).toBe(0)

  await tab(page, '娃物').click()
  await button(page, '全部').click()
  await page.touchscreen.tap(195, 815) // on the bottom bar, which the list's mask covers
  await page.getByRole('menu').waitFor({ state: 'detached' })
  await button(page, '全部').click()
  await page.getByRole('menuitemradio', { name: '娃鞋' }).click()
  await button(page, '价格').click()
  await button(page, '搜索').click()
  await page.getByRole('textbox').fill(' 星屑眼 ')
  await page.keyboard.press('Enter')
  await page.getByText('没有找到相关娃物').waitFor()
  expect(bodiesOf(service, 'POST /bjd/items').at(-1)).toEqual({
    keyword: '星屑眼',
    category: 'SHOES',
    scale: '',
    sort: 'PRICE_ASC',
    page: 1,
    limit: 20,
  })
  await page.getByRole('textbox').clear()
  await tapFor(button(page, '搜索'), '请输入搜索内容')
  await button(page, '返回').click()
  await card(page, '骑士靴').first().waitFor()
  expect(await page.evaluate(() => [localStorage.itemSearchHistory, localStorage.planSearchHistory])).toEqual(
    ['["星屑眼"]', undefined],
  )
})

test('scrolling folds the chips; a swipe shows the next tab from its top, and a second finger ends it', async () => {
  const { page, service } = await openApp({ route })
  await card(page, '月下书房').waitFor()
  await scroller(page).evaluate(element => element.scrollTo(0, 600))
  await button(page, '最新').waitFor({ state: 'hidden' })

  await dragFrom(page, 300, 400, -200)
  const finger = await fingerOn(page)
  await page.locator('.neighbour:visible').waitFor()
  await finger('touchStart', { x: 100, y: 400 }, { x: 200, y: 500 })
  await page.locator('.neighbour:visible').waitFor({ state: 'hidden' })
  await finger('touchEnd')
  expect(requestsTo(service, 'POST /bjd/items')).toEqual([])

  await swipeFrom(page, 300, 400, -200)
  await tab(page, '娃物', true).waitFor()
  await button(page, '最新').waitFor()
  expect(await scroller(page).evaluate(element => element.scrollTop)).toBe(0)
})

test('the make tab loads when it is peeked at, filters by state, copies a tracking number and opens drafts and orders', async () => {
  const { page, service } = await openApp({ route })
  await tab(page, '娃物').click()
  await card(page, '长卷发 · 亚麻').first().waitFor()
  const release = await dragFrom(page, 300, 400, -200)
  await page.getByText('旧时的阿棠').waitFor()
  await release()

  await button(page, '发货 1').click()
  const order = page.getByRole('article', { name: '星野' })
  expect(await order.locator('[aria-current=step]').innerText()).toBe('发货')
  await tapFor(button(order, /复制单号/), '已复制')
  expect(requestsTo(service, 'GET /bjd/drafts')).toHaveLength(1)
  await button(order, '查看订单').click()
  await page.waitForURL(/order-detail\?draftId=7009/)

  await page.reload()
  await waitForPage(page, 'diyVudPage/avatar/order-detail')
  await page.goBack()
  await waitForPage(page, 'pages/avatar/index')
  await expect.poll(() => requestsTo(service, 'GET /bjd/drafts')).toHaveLength(2)
  await button(page, '草稿 5').click()
  await button(page.getByRole('article', { name: '晚樱' }), '继续捏').click()
  await page.waitForURL(/avatar\/detail\?draftId=7003/)
})
