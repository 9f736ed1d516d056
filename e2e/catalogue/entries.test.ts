import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { findGoods, findPlan } from '../../service/catalogue/store'
import {
  bodiesOf,
  button,
  dialog,
  expectToast,
  fingerOn,
  hold,
  holdRequests,
  openApp,
  requestsTo,
  swipeFrom,
  tapFor,
  topPage,
  waitForPage,
} from '../support'

const planDetail = '/diyVudPage/avatar/plan-detail?id=5001'
const slide = (page: Page, name: string) => page.getByRole('article', { name })

/** Returns a function that reads the links that have left the app. */
async function recordLinks(page: Page) {
  const links = await page.evaluateHandle(() => {
    const links: string[] = []
    window.open = url => (links.push(String(url)), null)
    return links
  })
  return () => links.jsonValue()
}

test('from the wall through the previews to a watch that reaches the vault', async () => {
  const { page, service } = await openApp({ route: '/pages/avatar/index' })
  await page.getByRole('button', { name: '樱时' }).click()
  await slide(page, '樱时').getByText('白瓷匣').waitFor()
  const links = await recordLinks(page)
  await button(slide(page, '樱时'), '打开小红书').click()
  expect(await links()).toEqual(['https://notes.example.com/baicixia'])

  await swipeFrom(page, 200, 640, 0, -560)
  await slide(page, '采茶童子').waitFor()
  const next = slide(page, '红丝绒首席')
  await tapFor(button(next, '打开淘宝'), '淘宝待补录')
  service.next('POST /vault/watchlist', { code: 500 })
  await tapFor(button(next, '蹲物'), '加入蹲物失败')
  await tapFor(button(next, '蹲物'), '已加入蹲物清单')
  expect(bodiesOf(service, 'POST /vault/watchlist').at(-1)).toMatchObject({
    planId: 5003,
    kind: '其他',
    state: '蹲蹲',
    channel: '苔原小作坊',
    channelLink: 'https://notes.example.com/taiyuan',
  })

  await button(next, '详情').click()
  await waitForPage(page, 'diyVudPage/avatar/plan-detail')
  await button(topPage(page), '已蹲蹲').click()
  await waitForPage(page, 'pages/world/vault/watch/index')
  await topPage(page).getByText('红丝绒首席').waitFor()
})

test('a preview asks for a shop link that the list lacks, again after a failure, and opens it only on top', async () => {
  const { page, service, go } = await openApp({
    route: '/pages/avatar/index',
    prepare: async (_, service) =>
      service.next('POST /bjd/plans', { data: { list: [{ id: 5001, name: '月下书房' }], total: 1 } }),
  })
  for (const msg of ['', '服务忙']) service.next('GET /bjd/plans/detail/{planId}', { code: 500, msg })
  await page.getByRole('button', { name: '月下书房' }).click()
  const links = await recordLinks(page)
  await tapFor(button(page, '打开小红书'), '服务忙')
  const release = await holdRequests(page, '**/bjd/plans/detail/**')
  await button(page, '打开小红书').click()
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  release()
  await page.locator('[aria-label=打开小红书]:not(.dimmed)').waitFor({ state: 'attached' })
  await page.goBack()
  await waitForPage(page, 'diyVudPage/avatar/plan-preview')
  expect(await links()).toEqual([])
  await button(page, '打开小红书').click()
  await expect.poll(links).toEqual(['https://notes.example.com/dengxia'])
})

test('a plan pages and folds its updates, takes reports, and refuses a link that runs script', async () => {
  const { page, service } = await openApp({
    route: planDetail,
    prepare: async (_, service) => (findPlan(service, '5001').planner!.xhsUrl = 'javascript:alert(1)'),
  })
  await button(page, '展开').first().click()
  await button(page, '收起').waitFor()
  const updates = page.getByRole('heading', { level: 3 })
  for (const count of [20, 40]) {
    await updates.nth(count - 1).waitFor()
    await page.getByText('评论', { exact: true }).scrollIntoViewIfNeeded()
    expect(await updates.count()).toBe(count)
    await button(page, '加载更多').click()
  }
  await updates.nth(44).waitFor()
  expect(await button(page, '加载更多').count()).toBe(0)
  await tapFor(button(page, '打开小红书'), '看起来不是一条有效链接')

  const sheet = dialog(page, '反馈词条有误')
  await button(page, '词条有误？ 高度').click()
  await tapFor(button(sheet, '提交'), '请先描述哪里有误')
  await sheet.getByLabel('哪里有误：高度').fill(' 是 26cm ')
  service.next('POST /bjd/plans/feedback', { code: 500, msg: '服务忙' })
  await tapFor(button(sheet, '提交'), '服务忙')
  await tapFor(button(sheet, '提交'), '已提交')
  await hold(page.getByText('灯下人形社'), sheet.getByLabel('哪里有误：企划方'))
  await sheet.getByLabel('哪里有误：企划方').fill('改名了')
  await button(sheet, '提交').click()
  await expect
    .poll(() => bodiesOf(service, 'POST /bjd/plans/feedback').slice(1))
    .toEqual([
      { targetType: 'PLAN', targetId: '5001', fieldKey: 'sizeDesc', content: '是 26cm', contact: '' },
      { targetType: 'PLANNER', targetId: '501', fieldKey: '', content: '改名了', contact: '' },
    ])
})

test('a plan asks nobody whose login has expired to log in', async () => {
  const { page, service } = await openApp({ route: planDetail, storage: { token: 'expired' } })
  await button(page, /去登录$/).waitFor() // in place of the comments
  expect(requestsTo(service, 'GET /vault/watchlist/plan/{planId}').length).toBeGreaterThan(0)
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('the viewer zooms, turns sideways with its gestures, and leaves the gallery on its last picture', async () => {
  const { page } = await openApp({ route: planDetail })
  const viewer = page.getByRole('dialog')
  await page.locator('.entry-gallery button').click()
  await button(viewer, '上一张').click()
  await button(viewer, '点击横屏').waitFor()

  const finger = await fingerOn(page)
  await finger('touchStart', { x: 170, y: 420 }, { x: 220, y: 420 })
  await finger('touchMove', { x: 145, y: 420 }, { x: 245, y: 420 })
  await finger('touchEnd')
  await expect.poll(() => viewer.locator('img').getAttribute('style')).toContain('scale(2)')

  await button(viewer, '点击横屏').click()
  await button(viewer, '退出横屏').waitFor()
  await swipeFrom(page, 100, 300, 0, 200) // away from the opening tap, whose spot absorbs a second one
  await viewer.getByText('3 / 4').waitFor()
  await page.keyboard.press('Escape')
  await button(viewer, '退出横屏').waitFor({ state: 'detached' })
  await viewer.click()
  await viewer.waitFor({ state: 'detached' })
  expect(await page.locator('.entry-gallery button').getAttribute('aria-label')).toBe('查看第 3 张图片')
})

test('goods are watched at once and back on a refusal; on return a lost connection keeps them and a refusal does not', async () => {
  const { page, service } = await openApp({
    route: '/diyVudPage/avatar/item-detail?id=6001',
    prepare: async (_, service) =>
      (findGoods(service, '6001').channels = [
        { platform: 'XHS' },
        { platform: 'QUENV', platformLabel: '淘宝' },
      ]),
  })
  await tapFor(button(page, '打开小红书'), '这条渠道还没填链接')
  service.next('POST /bjd/items/{itemId}/favorite', { code: 500, msg: '蹲的太多了' })
  await expectToast(page, '蹲的太多了', () => button(page, '蹲物').click())
  await button(page, '蹲物').dblclick()
  await button(page, '已蹲物').click({ trial: true })
  await waitForPage(page, 'diyVudPage/avatar/item-detail')
  await button(page, '已蹲物').click()
  await waitForPage(page, 'pages/world/vault/watch/index')
  await topPage(page).getByText('长卷发 · 亚麻').waitFor()

  service.next('GET /bjd/items/detail/{itemId}', { drop: true })
  await page.goBack()
  await expect.poll(() => requestsTo(service, 'GET /bjd/items/detail/{itemId}').length).toBeGreaterThan(1)
  await button(topPage(page), '打开淘宝').click()
  await waitForPage(page, 'pages/world/index/index')
  expect(await topPage(page).getByRole('textbox').inputValue()).toBe('长卷发 · 亚麻')
  service.next('GET /bjd/items/detail/{itemId}', { code: 404 })
  await page.goBack()
  await page.getByText('这条娃物词条不在了').waitFor()
})
