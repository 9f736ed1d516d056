/*
 * Follows one doll from the make tab through dressing, naming, cart and payment to its order, with
 * a failure or refusal put before several of the steps. Each refused step is simply tried again
 * from the same dialog, and the end shows that the retries left a single paid order.
 */
import { expect, test } from 'vitest'
import { identityOf } from '../../service/account/identity'
import { ordersOf } from '../../service/payment/orders'
import { editorRoute, pressed, tapWhenIdle } from '../avatar/support'
import { openShop, pollUntil, wechatStatus } from '../payment/support'
import { bodiesOf, button, dialog, expectToast, requestsTo, tab, tapFor, waitForPage } from '../support'

test('a doll from the make tab is dressed, named and paid once, and is then an order there', async () => {
  const { page, service } = await openShop('/pages/avatar/index')
  const openMakeTab = () => tab(page, '捏娃').click()
  await openMakeTab()
  await button(page, /捏一个新娃/).click()
  await button(page, '小栗').click()
  await tapWhenIdle(button(page, /星河/))
  await pressed(page, /星河/).waitFor()
  await tapWhenIdle(tab(page, '发型'))
  await tapWhenIdle(page.locator('.part-options').getByRole('button', { pressed: true })) // clears the colour
  await tapWhenIdle(button(page, /修改名称/))
  const naming = dialog(page, '修改名称')
  await naming.getByRole('textbox').fill('  ')
  await tapFor(button(naming, '确认'), '请输入名称')
  await naming.getByRole('textbox').fill(' 阿星 ')
  // The payment's description below begins with 阿星 directly, which shows that the spaces around
  // the name are dropped.
  await tapFor(button(naming, '确认'), '名称已更新')

  await button(page, '购物车').click()
  await page.getByRole('checkbox', { name: '星河 ￥46.80' }).waitFor()
  // Takes the body out of the cart, so neither the total nor the order's list may include it.
  await page.getByRole('checkbox', { name: /六分素体/ }).click()
  service.next('POST /bjd/drafts', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '确认下单'), '服务忙')
  await button(page, '确认下单').click()
  const order = dialog(page, '确认订单')
  await order.getByText('合计：￥512.80').waitFor()
  expect(await order.getByText('六分素体').count()).toBe(0)

  async function pay() {
    await button(order, '结算').click()
    await button(dialog(page, /支付方式/), /确认支付/).click()
  }
  const { person } = identityOf(service)
  // The first attempt to pay meets a user without a verified identity and is led to the identity
  // page. The record is put back before going back, so the next attempt gets past this point.
  identityOf(service).person = undefined
  await pay()
  await button(page, '去实名认证').click()
  await waitForPage(page, 'pages/user/identityAuth/index')
  identityOf(service).person = person
  await page.goBack()

  service.next('POST /bjd/order/generate/{draftId}', { code: 500 })
  await expectToast(page, '生成订单号失败', pay)
  service.phone.next('wallet.pay', 'pay')
  // The first status query fails after the wallet has paid. Asking must go on, as giving up would
  // leave a paid order looking unpaid.
  service.next(wechatStatus, { code: 500 })
  await pay()
  await expect.poll(() => requestsTo(service, wechatStatus).length).toBeGreaterThan(0)
  // While the result is unknown, a second tap must not start another payment.
  expect(await button(order, '结算').isDisabled()).toBe(true)
  await pollUntil(page, () => requestsTo(service, wechatStatus).length >= 4)
  await waitForPage(page, 'diyVudPage/avatar/pay-success')
  const prepaid = bodiesOf(service, 'POST /payment/wx/prepay').at(-1)!
  // The amount is in hundredths: ￥512.80 becomes 51280.
  expect(prepaid).toMatchObject({ bizType: 'OC', amount: 51280, desc: '阿星 订单支付' })
  // pay ran three times, yet one order exists.
  expect(ordersOf(service).orders.size).toBe(1)
  // The editor must be gone from the page stack, so going back cannot reopen the doll just
  // ordered.
  expect(await page.locator(`[data-route="${editorRoute}"]`).count()).toBe(0)

  await button(page, '前往“我的”查看').click()
  await button(page, '企划').click()
  await openMakeTab()
  const card = page.getByRole('article', { name: '阿星' })
  await card.getByText(prepaid.orderId as string).waitFor()
  await button(card, '查看订单').click()
  await waitForPage(page, 'diyVudPage/avatar/order-detail')
  await page.getByRole('row', { name: '星河 46.80' }).waitFor()
  service.phone.next('album.save', 'allow')
  await tapFor(button(page, '保存图片'), '图片已保存')
})
