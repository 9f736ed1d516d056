/*
 * Follows one underage account through the limits placed on it and their removal. It is first
 * stopped at buying a voice and at paying for an order, then chats until the usage limit blocks
 * the screen. A guardian's consent lifts that block, and the purchase refused at the start now
 * gets as far as its payment button. The order matters, since the consent changes the account for
 * all later steps.
 */
import { expect, test } from 'vitest'
import { tapWhenIdle } from '../avatar/support'
import { isOnline } from '../chat/support'
import { consentAsGuardian } from '../identity/support'
import { openShop } from '../payment/support'
import { button, dialog, topPage, waitForPage } from '../support'
import { signInByEmail } from '../support/captcha'

test('the sample child can pay for nothing and reaches the daily limit, until a guardian consents', async () => {
  const app = await openShop('/pages/auth/login/index', {
    signedIn: false,
    storage: { dollVoiceIntroSeenV1: '1' },
  })
  const { page, service, go } = app
  const top = topPage(page)
  await signInByEmail(page, service, 'minor@quenvale.test')
  await waitForPage(page, 'pages/home/index/index')
  await button(page, '新娃到家').first().click()
  await page.getByRole('dialog').getByRole('textbox').fill('小雪')
  await page.keyboard.press('Enter')
  await button(page, '跳过指引').click()

  await go('/pages/sound/vud/index')
  await button(top, '新增娃音').click()
  await button(dialog(page, '需监护人同意'), '取消').click()

  await go('/diyVudPage/avatar/detail?id=1')
  await tapWhenIdle(button(top, '购物车'))
  await button(page, '确认下单').click()
  await button(dialog(page, '确认订单'), '结算').click()
  await button(dialog(page, /支付方式/), /确认支付/).click()
  await button(dialog(page, '需监护人同意'), '取消').click()
  // The payment was confirmed in the app, but the phone was not asked for anything: the refusal
  // comes before the wallet opens.
  expect(service.phone.prompts).toEqual([])

  await go('/pages/home/index/index')
  await button(top, '和 TA 聊天').click()
  await isOnline(page)
  // Not a step further than the limit: it would time out the request with which the limit screen opens.
  const isBlocked = () => page.evaluate<boolean>('JSON.parse(localStorage.usageTimerState).blocked')
  // Moves the page's clock by at most 20 × 30 seconds, or 10 minutes, and checks for the block
  // before each step.
  for (let step = 0; step < 20 && !(await isBlocked()); step++) await page.clock.fastForward(30_000)
  const limit = button(page, '去完成监护人验证')
  await limit.click()
  await consentAsGuardian(app)
  await waitForPage(page, 'pages/world/chat/index')
  await limit.waitFor({ state: 'detached' })

  await go('/pages/sound/vud/index')
  await button(top, '新增娃音').click()
  await button(page, /^确认支付/).waitFor()
})
