/*
 * Walks through the growth page of a doll, from a milestone and its star to the shared card, then
 * without WebGL and for a doll that has no memories. Each test opens the page for another agent
 * id, and the sample data behind that id decides what there is to see. The card is judged by its
 * pixels, because an image that is present can still have an empty stage.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, dialog, openApp, swipeFrom, tapFor, topPage, waitForPage } from '../support'

const routeOf = (agentId: string) => `/pages/world/growth/index/index?agentId=${agentId}`

/** The share of bright pixels in the middle of the card's stage. */
const brightShareOf = (card: Locator) =>
  card.evaluate(async (image: HTMLImageElement) => {
    // Drawing before the image is decoded could measure an empty canvas.
    await image.decode()
    const context = new OffscreenCanvas(800, 800).getContext('2d')!
    // The offsets cut out x from 350 to 1150 and y from 680 to 1480. On the card, which is 1500
    // wide, this is centred at 750.
    context.drawImage(image, -350, -680)
    // There are four bytes for each pixel and the first is red, so 640,000 values remain. A share
    // of 0.02 means 12,800 of them above 110.
    const reds = context.getImageData(0, 0, 800, 800).data.filter((_, index) => index % 4 === 0)
    return reds.filter(red => red > 110).length / reds.length
  })

test('a milestone, its star in the galaxy, the card, and back by a swipe', async () => {
  const { page, service } = await openApp({ phone: 'iphone', route: routeOf('2001') })
  const growth = topPage(page)
  await growth.getByRole('heading', { name: '静水流深' }).waitFor()
  await button(growth, '回到全景').waitFor()

  // Choosing a milestone brings it to the middle, where a tap picks it again.
  const popup = dialog(page, '第一次出门')
  await button(growth, /第一次出门/).click()
  await button(popup, '关闭').click()
  // The popup must be gone before the map is tapped, or the next 关闭 could be that of the old one.
  await popup.waitFor({ state: 'hidden' })
  // A click without a position goes to the middle of the element.
  await growth.getByRole('img', { name: '记忆星图' }).click()
  await button(popup, '关闭').click()

  await button(growth, '回到全景').click()
  await growth.getByRole('slider').press('ArrowLeft')
  await button(growth, '更多').click()
  await growth.getByRole('menuitem', { name: '分享' }).click()
  const sheet = dialog(page, '分享成长足迹')
  expect(await brightShareOf(sheet.getByRole('img', { name: /唯一的草莓/ }))).toBeGreaterThan(0.02)
  service.phone.next('share.send', 'send')
  await tapFor(button(sheet, '朋友圈'), '已分享')
  expect(service.phone.prompts).toMatchObject([{ details: { picture: 'image/png 1500 × 2524' } }])
  await button(sheet, '关闭').click()
  await sheet.waitFor({ state: 'hidden' })

  await swipeFrom(page, 20, 400, 150)
  await waitForPage(page, 'pages/home/index/index')
})

test('without WebGL the flat map serves, and a failed call leaves the rest in place', async () => {
  const { page } = await openApp({
    route: routeOf('2002'),
    prepare(page, service) {
      service.next('GET /growth/stage-names', { code: 500, msg: '服务忙' })
      // An init script runs before the page's own scripts, so the page already meets the changed
      // `getContext`. It answers null to anything but `2d`, as a browser does for a context it
      // does not support. The outer braces keep the constant out of the global scope.
      return page.addInitScript(`{
        const { getContext } = HTMLCanvasElement.prototype
        HTMLCanvasElement.prototype.getContext = function (kind) { return kind === '2d' ? getContext.call(this, kind) : null }
      }`)
    },
  })
  await button(topPage(page), '雨天的窗').first().click()
  await button(dialog(page, '雨天的窗'), '关闭').click()
  await button(topPage(page), /巷口/).click()
  await waitForPage(page, 'pages/world/wacal/index/index')
})

test('a doll without memories has nothing to share', async () => {
  const { page } = await openApp({ route: routeOf('2004') })
  await page.getByText('还没有记忆之星').waitFor()
  await button(topPage(page), '更多').click()
  await tapFor(page.getByRole('menuitem', { name: '分享' }), '还没有成长记录')
})
