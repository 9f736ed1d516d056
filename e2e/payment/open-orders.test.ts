import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allowanceOf } from '../../service/chat/allowance'
import { ordersOf } from '../../service/payment/orders'
import { sampleFriendId, sampleUserId } from '../../service/state'
import { button, dialog, expectToast, holdRequests, requestsTo, tapFor, waitForPage } from '../support'
import { openStudio } from '../voice-studio/support'
import { confirmOrder, openShop, pollUntil, rechargeRoute, signInAs, wechatStatus } from './support'

const payButton = /^充值 ¥/
const confirming = '正在支付中...'

/** Orders tiles. The service says "NOTPAY" until `confirm` is called. */
async function orderTiles(answer: 'pay' | 'leave' | 'fail') {
  const { page, service } = await openShop(rechargeRoute)
  ordersOf(service).nextOutcomes.push('NOTPAY')
  service.phone.next('wallet.pay', answer)
  await button(page, payButton).click()
  await expect.poll(() => requestsTo(service, wechatStatus).length).toBeGreaterThan(0)
  return {
    page,
    service,
    confirm() {
      confirmOrder(service)
      return expectToast(page, '充值成功', () => pollUntil(page, () => allowanceOf(service).tiles > 860))
    },
  }
}

const storedOrders = (page: Page) => page.evaluate(() => localStorage.getItem('openOrders'))

test('a payment without a result is asked for before the same pack is sold again', async () => {
  const { page, service } = await orderTiles('leave')
  const question = dialog(page, /上一笔付款还没有确认/)
  await button(page, payButton).click()
  await button(question, '取消').click()
  await button(page, payButton).click({ trial: true })

  service.next(wechatStatus, { data: 'SUCCESS' })
  await tapFor(button(page, payButton), '充值成功')
  expect(ordersOf(service).orders.size).toBe(1)
  expect(await storedOrders(page)).toBe('[]')
})

test('the question about an earlier payment closes once that is confirmed', async () => {
  const { page, confirm } = await orderTiles('leave')
  await button(page, payButton).click()
  await dialog(page, /上一笔付款还没有确认/).waitFor()
  await confirm()
  await dialog(page, /上一笔付款还没有确认/).waitFor({ state: 'detached' })
  await button(page, payButton).click({ trial: true })
})

test('an order that is created late does not open the payment app over another page', async () => {
  const { page, service } = await openShop(rechargeRoute)
  const release = await holdRequests(page, '**/wx/prepay')
  const response = page.waitForResponse('**/wx/prepay')
  await button(page, payButton).click()
  await button(page, '明细').click()
  await page.getByRole('article').first().waitFor()
  release()
  await (await response).finished()
  await page.goBack()
  await button(page, payButton).click({ trial: true })
  expect(service.phone.prompts).toEqual([])
})

async function closeDuringCheck(page: Page) {
  const check = page.waitForRequest('**/order/*/status')
  const release = await holdRequests(page, '**/order/*/status', 1)
  await page.clock.fastForward(3000)
  await check
  await page.goBack()
  await waitForPage(page, 'pages/home/index/index')
  release()
}

test.each<[string, (page: Page) => Promise<unknown>]>([
  ['its page closes during a slow check', closeDuringCheck],
  ['the app restarts', page => page.reload()],
  ['another page covers it', page => button(page, '明细').click({ force: true })],
])('a paid order is delivered although %s', async (_, interrupt) => {
  const { page, confirm } = await orderTiles('pay')
  await page.getByText(confirming).waitFor()
  await interrupt(page)
  await confirm()
})

test('a payment that the other app calls unfinished or cancelled may still succeed', async () => {
  const { page, service, confirm } = await orderTiles('fail')
  await page.getByText(confirming).waitFor()
  await button(page, payButton).click({ trial: true })
  await confirm()

  service.phone.next('wallet.pay', 'cancel')
  service.next(wechatStatus, { data: 'SUCCESS' })
  await expectToast(page, '充值成功', () => tapFor(button(page, payButton), '取消支付'))
})

test('a login that expires during the check keeps the order', async () => {
  // After "pay", the page is under a mask for a moment, where an expired login is asked for at once.
  const { service, confirm } = await orderTiles('leave')
  service.next(wechatStatus, { code: 401 })
  await confirm()
})

test('an order is only asked for while its buyer is signed in', async () => {
  const { page, service, confirm } = await orderTiles('leave')
  await signInAs(page, service, sampleFriendId)
  const checks = requestsTo(service, wechatStatus).length
  await page.clock.fastForward(60_000)
  expect(requestsTo(service, wechatStatus)).toHaveLength(checks)
  await signInAs(page, service, sampleUserId)
  await confirm()
})

async function orderVoiceSlot(page: Page) {
  await button(page, '新增娃音').click()
  await button(page, /^确认支付 ¥88/).click()
  await button(dialog(page, '确认购买'), /^确认支付/).click()
  await button(dialog(page, '选择支付方式'), /^确认支付/).click()
}

test('a voice slot that was paid before two back presses is not sold again, and lifts the limit of mixes', async () => {
  const { page, service } = await openStudio()
  ordersOf(service).nextOutcomes.push('NOTPAY')
  service.phone.next('wallet.pay', 'pay')
  await orderVoiceSlot(page)
  await page.getByText(confirming).waitFor()
  await page.goBack()
  await dialog(page, '确认购买').waitFor({ state: 'detached' })
  await page.goBack()
  await page.getByText(confirming).waitFor({ state: 'detached' })

  confirmOrder(service)
  await expectToast(page, '支付成功', () => orderVoiceSlot(page))
  expect(ordersOf(service).orders.size).toBe(1)
  await button(page, '新增混音').click()
  await waitForPage(page, 'pages/sound/vud/mix')
})

test('an offer closes when its earlier payment is confirmed after all', async () => {
  const { page, service } = await openStudio()
  ordersOf(service).nextOutcomes.push('NOTPAY')
  service.phone.next('wallet.pay', 'leave')
  await orderVoiceSlot(page)
  await button(dialog(page, '确认购买'), /^确认支付/).click()
  await button(dialog(page, '选择支付方式'), /^确认支付/).click()
  await button(dialog(page, /上一笔付款还没有确认/), '取消').click()
  await dialog(page, '确认购买').waitFor()

  confirmOrder(service)
  await expectToast(page, '支付成功', () => page.clock.fastForward(10_000))
  await dialog(page, '确认购买').waitFor({ state: 'detached' })
  await dialog(page, '音色复刻').waitFor({ state: 'detached' })
})
