import { expect, test } from 'vitest'
import { allowanceOf } from '../../service/chat/allowance'
import { grantMembership, isMember, plans } from '../../service/payment/membership'
import { bodiesOf, button, expectToast, requestsTo } from '../support'
import { memberRoute, openShop, pollUntil, recordReports } from './support'

test('buying a plan turns the offer into the member centre and raises the allowance', async () => {
  const { page, service } = await openShop(memberRoute)
  await page.getByText('每日 6,000 → 30,000 字符').waitFor()
  await button(page, '立即开通 · ¥248/年').waitFor()
  await page.getByRole('radio', { name: '3个月 ¥78' }).click()

  await button(page, /^立即开通/).click()
  await page.getByRole('radio', { name: '支付宝' }).click()
  expect(await page.getByRole('radio', { name: 'Apple Pay' }).count()).toBe(0)
  service.next('POST /member/orders', { code: 500, msg: '订单太频繁' })
  await expectToast(page, '订单太频繁', () => button(page, '确认支付 ¥78.00').click())

  service.phone.next('wallet.pay', 'pay')
  await button(page, /^立即开通/).click()
  await button(page, /^确认支付/).click()
  await expectToast(page, '开通成功', () => pollUntil(page, () => isMember(service)))
  await page.getByText('320 / 30,000').waitFor()
  expect(allowanceOf(service).limit).toBe(30000)
  expect(bodiesOf(service, 'POST /member/orders')).toEqual(
    ['ALI', 'WX'].map(payChannel => ({ planType: 'QUARTERLY', payType: 'APP', payChannel, openId: '' })),
  )
})

test('on an iPhone the yearly offer is bought from Apple, without the sheet', async () => {
  const { page, service } = await openShop(memberRoute, {
    phone: 'iphone',
    prepare: async (_, service) => grantMembership(service, 1),
  })
  const offer = button(page, /^升级包年 省 ¥112\/年/)
  await offer.waitFor()
  const reports = await recordReports(service)
  service.phone.next('wallet.apple', 'pay')
  await expectToast(page, '开通成功', () => offer.click())
  await offer.waitFor({ state: 'detached' })
  await expect
    .poll(() => reports()[1])
    .toEqual(['member', '', expect.stringContaining('member.yearly'), 1, 'applepay', 'CNY', true, 24800])
})

test('a paid plan is not offered again when the reload fails', async () => {
  const { page, service } = await openShop(memberRoute, { phone: 'iphone' })
  await button(page, /^立即开通/).waitFor()
  service.phone.next('wallet.apple', 'pay')
  service.next('GET /member/info', { status: 502 })
  await expectToast(page, '开通成功', () => button(page, /^立即开通/).click())
  await button(page, '重试').click()
  await page.getByText('本期有效期至').waitFor()
})

test('Apple is not asked to charge for a plan that is off sale', async () => {
  const { page, service } = await openShop(memberRoute, {
    phone: 'iphone',
    prepare: async (_, service) =>
      service.next('GET /member/plans', { data: [{ ...plans[2], available: false }] }),
  })
  await expectToast(page, '该套餐暂未开放', () => button(page, /^立即开通/).click())
  expect(service.phone.prompts).toEqual([])
})

test('a failed load can be retried, and a plan that is off sale says why', async () => {
  const { page, service } = await openShop(memberRoute, {
    async prepare(_, service) {
      service.next('GET /member/info', { status: 502 })
      service.next('GET /member/plans', { status: 502 })
      service.next('GET /user/identity-auth/status', { status: 502 })
    },
  })
  await button(page, '重试').waitFor()
  const offSale = { ...plans[2], available: false, unavailableReason: '下月开售' }
  service.next('GET /member/plans', { data: [plans[0], offSale] })
  await button(page, '重试').click()
  await expectToast(page, '下月开售', () => page.getByRole('radio', { name: '包年' }).click())
  await button(page, '立即开通 · ¥30/月').click({ trial: true })
})

test('a visitor is asked to sign in', async () => {
  const { page, service } = await openShop(memberRoute, { signedIn: false })
  await button(page, '登录').click()
  await page.locator('[data-route="pages/auth/login/index"]').waitFor()
  expect(requestsTo(service, 'GET /member/info')).toEqual([])
})
