import { expect, test } from 'vitest'
import { allowanceOf } from '../../service/chat/allowance'
import { identityOf, personAged } from '../../service/account/identity'
import { ordersOf } from '../../service/payment/orders'
import { sampleFriendId, sampleUserId } from '../../service/state'
import type { AppleIapChannel, AppleTransaction, WalletPlugin } from '../../src/platform/wallet'
import {
  bodiesOf,
  button,
  dialog,
  expectToast,
  holdRequests,
  requestsTo,
  tapFor,
  waitForPage,
} from '../support'
import {
  confirmOrder,
  openShop,
  pollUntil,
  rechargeRoute,
  recordReports,
  signInAs,
  wechatStatus,
} from './support'

const pack68 = 'com.qelt.vesmoro.wa068'
const payButton = /^充值 ¥/
const verifyRoute = 'POST /payment/apple/verify'

test('a pack is paid with WeChat, credited once the service confirms it, and listed in the wallet', async () => {
  const { page, service } = await openShop(`${rechargeRoute}?productId=${pack68}`)
  await page.getByText('127,800 瓦片 · ¥68').waitFor()
  const reports = await recordReports(service)
  await button(page, payButton).click()
  await button(page, '支付').click() // in the local phone's wallet
  await page.getByText('正在支付中...').waitFor()
  expect(reports()).toEqual([])
  await expectToast(page, '充值成功', () => pollUntil(page, () => allowanceOf(service).tiles > 860))
  await page.getByText('128,660', { exact: true }).waitFor()

  const [orderId] = ordersOf(service).orders.keys()
  expect(bodiesOf(service, 'POST /payment/wx/prepay')).toEqual([
    {
      amount: 6800,
      payType: 'APP',
      openId: '',
      desc: expect.stringMatching(/^瓦片充值-\d{13}$/),
      bizType: 'WATILE',
      productId: pack68,
    },
  ])
  expect(service.phone.prompts[0].details).toMatchObject({
    provider: 'wxpay',
    orderInfo: { prepayid: orderId, package: 'Sign=WXPay', timestamp: expect.any(String) },
  })
  await expect.poll(reports).toEqual([
    ['PURCHASE', { value: 6800, outer_action_id: orderId }],
    ['wa_recharge', '', orderId, 1, 'wechat', 'CNY', true, 6800],
  ])

  await button(page, '明细').click()
  expect(await page.getByRole('article').first().innerText()).toMatch(/微信支付\s+\+127,800\s+余 128,660/)
})

test.each(['FAIL', 'CLOSED', 'PAY_AMOUNT_MISMATCH'])(
  'an Alipay order that ends as %s grants nothing',
  async status => {
    const { page, service } = await openShop(rechargeRoute)
    ordersOf(service).nextOutcomes.push(status)
    service.phone.next('wallet.pay', 'pay')
    await page.getByRole('radio', { name: '支付宝' }).click()
    await button(page, payButton).click()
    const checks = () => requestsTo(service, 'POST /payment/alipay/order/{orderId}/status').length
    await expectToast(page, '支付失败', () => pollUntil(page, () => checks() >= 3))
    await button(page, payButton).click({ trial: true })
    expect(allowanceOf(service).tiles).toBe(860)
  },
)

test('after a refused amount the page shows the new price', async () => {
  const oldPack = { productId: 'com.qelt.vesmoro.wa030', priceCents: 2800, tiles: 54_000, bonus: 0 }
  const { page, service } = await openShop(rechargeRoute, {
    prepare: async (_, service) => service.next('GET /wa/products', { data: [oldPack] }),
  })
  service.phone.next('wallet.pay', 'pay')
  await button(page, '充值 ¥28').click()
  await expectToast(page, '支付失败', () =>
    pollUntil(page, () => requestsTo(service, wechatStatus).length >= 3),
  )
  await button(page, '充值 ¥30').waitFor()
})

test('a refused order, a cancellation and a return without a result each allow another attempt', async () => {
  const { page, service } = await openShop(rechargeRoute)
  const pay = () => button(page, payButton).click()
  service.next('POST /payment/wx/prepay', { status: 502 })
  await expectToast(page, '微信支付创建失败', pay)
  service.phone.next('wallet.pay', 'cancel')
  await expectToast(page, '取消支付', pay)
  await pay()
  await button(page, '支付后不带结果返回').click()
  await button(page, payButton).click({ trial: true })
  expect(requestsTo(service, wechatStatus).length).toBeGreaterThan(1) // an open order is asked for again and again
  expect(allowanceOf(service).tiles).toBe(860)
})

test('a payment counts once, however late the wallet reports it', async () => {
  const { page, service } = await openShop(rechargeRoute)
  ordersOf(service).nextOutcomes.push('SUCCESS', 'NOTPAY')
  await button(page, payButton).waitFor()
  const reports = await recordReports(service)
  const results = await page.evaluateHandle(() => {
    const results: (() => void)[] = []
    const requestPayment = () =>
      new Promise<void>(resolve => {
        results.push(resolve)
        for (const hidden of [true, false]) {
          Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
          document.dispatchEvent(new Event('visibilitychange'))
        }
      })
    Object.assign(window.quenvaleHost!.plugins!, { wallet: { requestPayment } })
    return results
  })

  // The service knows of the payment before the wallet reports it.
  service.next(wechatStatus, { data: 'SUCCESS' })
  await expectToast(page, '充值成功', () => button(page, payButton).click())
  await results.evaluate(results => results[0]())

  // The wallet reports it while the order of a second tap is being created.
  await button(page, payButton).click()
  await expect.poll(() => requestsTo(service, wechatStatus)).toHaveLength(2)
  const release = await holdRequests(page, '**/wx/prepay')
  const secondOrder = page.waitForResponse('**/wx/prepay')
  const secondRequest = page.waitForRequest('**/wx/prepay')
  await button(page, payButton).click()
  await button(dialog(page, /上一笔付款还没有确认/), '确认').click()
  await secondRequest
  await results.evaluate(results => results[1]())
  confirmOrder(service)
  release()
  await secondOrder
  await pollUntil(page, () => allowanceOf(service).tiles > 860)
  await page.getByText('56,660', { exact: true }).waitFor()
  expect(await results.evaluate(results => results.length)).toBe(2)
  await expect.poll(() => reports().filter(([action]) => action === 'PURCHASE')).toHaveLength(2)
})

test('a failed status check lifts the overlay but not the lock, and the check is repeated', async () => {
  const { page, service } = await openShop(rechargeRoute)
  const statusUrl = '**/order/*/status'
  let failedChecks = 0
  await page.route(statusUrl, request => (failedChecks++, request.abort()))
  service.phone.next('wallet.pay', 'pay')
  await button(page, payButton).click()
  await pollUntil(page, () => failedChecks > 1)
  expect(await button(page, payButton).isDisabled()).toBe(true)

  await button(page, '明细').click()
  await page.getByRole('article').first().waitFor()
  await page.unroute(statusUrl)
  await expectToast(page, '充值成功', () => pollUntil(page, () => allowanceOf(service).tiles > 860))
  await page.goBack()
  await page.getByText('56,660', { exact: true }).waitFor()
  expect(ordersOf(service).orders.size).toBe(1)
})

test('an Apple purchase stays open until it is granted, or still denied a day after the sale', async () => {
  const { page, service } = await openShop(rechargeRoute, { phone: 'iphone' })
  const openTransactions = () => page.evaluate(() => localStorage.getItem('localPhone.appleTransactions'))
  const pay = () => button(page, payButton).click()
  const denied = { data: { granted: false } }
  let verifications = 0
  async function restore(answer: Parameters<typeof service.next>[1]) {
    service.next(verifyRoute, answer)
    const reply = page.waitForResponse('**/apple/verify')
    await page.reload()
    await (await reply).finished()
    expect(requestsTo(service, verifyRoute)).toHaveLength(++verifications)
  }
  service.phone.next('wallet.apple', 'cancel')
  await expectToast(page, '取消支付', pay)
  expect(await page.getByRole('radio', { name: '支付宝' }).count()).toBe(0)

  service.phone.next('wallet.apple', 'pay')
  service.next(verifyRoute, { status: 502 })
  await expectToast(page, '支付失败', pay)
  verifications++
  for (const answer of [{ code: 500 }, { code: 0, msg: 'busy' }, denied]) await restore(answer)
  await page.getByText('860', { exact: true }).waitFor()
  await restore({ delay: 1 })
  await page.getByText('56,660', { exact: true }).waitFor()
  expect(await openTransactions()).toBe('[]')

  service.phone.next('wallet.apple', 'pay')
  service.next(verifyRoute, denied)
  await expectToast(page, '支付失败', pay)
  verifications++
  await page.clock.fastForward('24:00:00')
  await restore(denied)
  await expect.poll(openTransactions).toBe('[]')
})

test.each([
  ['a failed verification', { status: 502 }],
  ['a purchase that is not granted yet', { data: { granted: false } }],
])('another tap after %s verifies again instead of charging again', async (_, answer) => {
  const { page, service } = await openShop(rechargeRoute, { phone: 'iphone' })
  const pay = () => button(page, payButton).click()
  service.phone.next('wallet.apple', 'pay')
  service.next(verifyRoute, answer)
  await expectToast(page, '支付失败', pay)
  await expectToast(page, '充值成功', pay)
  await page.getByText('56,660', { exact: true }).waitFor()
  expect(service.phone.prompts).toHaveLength(1)

  service.phone.next('wallet.apple', 'pay')
  await pay()
  await page.getByText('112,460', { exact: true }).waitFor()
})

test('a visitor is asked to log in before Apple could charge them', async () => {
  const { page, service } = await openShop(rechargeRoute, { phone: 'iphone', signedIn: false })
  await button(page, payButton).click()
  await button(dialog(page, '请先登录'), '登录').click()
  await waitForPage(page, 'pages/auth/login/index')
  expect(service.phone.prompts).toEqual([])
})

test('an Apple purchase is granted to its buyer, not to the next user of the phone', async () => {
  const { page, service } = await openShop(rechargeRoute, { phone: 'iphone' })
  const friend = {
    state: service.state,
    user: service.state.users.find(({ id }) => id === sampleFriendId)!,
  }
  identityOf(friend).person = personAged(30)
  const friendTiles = allowanceOf(friend).tiles
  const pay = () => button(page, payButton).click()
  service.phone.next('wallet.apple', 'pay')
  service.next(verifyRoute, { status: 502 })
  await expectToast(page, '支付失败', pay)

  await signInAs(page, service, sampleFriendId)
  service.phone.next('wallet.apple', 'pay')
  await expectToast(page, '充值成功', pay)
  expect(service.phone.prompts).toHaveLength(2)
  expect(allowanceOf(friend).tiles).toBe(friendTiles + 55_800)

  await signInAs(page, service, sampleUserId)
  await page.getByText('56,660', { exact: true }).waitFor()
})

test('a purchase that waits for a parent is not asked for twice, and is granted to the child once approved', async () => {
  const { page, service } = await openShop(rechargeRoute, { phone: 'iphone' })
  const askParent = () => {
    service.phone.next('wallet.apple', 'wait')
    return tapFor(button(page, payButton), '正在等待家长批准')
  }
  await askParent()
  await page.reload()
  await button(page, payButton).click()
  await button(dialog(page, /上一笔付款还没有确认/), '取消').click()
  await page.clock.fastForward('01:00')

  await signInAs(page, service, sampleFriendId)
  await page.locator('.balance').waitFor()
  expect(requestsTo(service, verifyRoute)).toEqual([])
  await signInAs(page, service, sampleUserId)
  await page.getByText('56,660', { exact: true }).waitFor()

  await askParent()
  await page.clock.fastForward('01:00')
  await tapFor(button(page, payButton), '充值成功')
  await page.getByText('112,460', { exact: true }).waitFor()
  expect(service.phone.prompts).toHaveLength(2)
})

test('Apple requests without an answer do not lock the page, and a late answer takes back the question', async () => {
  const { page } = await openShop(rechargeRoute, { phone: 'iphone' })
  const answers = await page.evaluateHandle(async () => {
    const answers: ((transaction: AppleTransaction) => void)[] = []
    const channels = await (window.quenvaleHost!.plugins!.wallet as WalletPlugin).getChannels()
    const apple = channels.find(({ id }) => id === 'appleiap') as AppleIapChannel
    apple.requestPayment = () => new Promise(resolve => answers.push(resolve))
    return answers
  })
  const question = dialog(page, /上一笔付款还没有确认/)
  const pay = () => button(page, payButton).click()
  async function staysOpen() {
    await page.getByText('支付加载中...').waitFor()
    await page.clock.fastForward('00:30')
    await page.getByText('支付加载中...').waitFor({ state: 'detached' })
  }
  await pay()
  await staysOpen()
  await pay()
  await button(question, '确认').click()
  await staysOpen()

  await pay()
  await question.waitFor()
  await expectToast(page, '充值成功', () =>
    answers.evaluate(([answer]) => answer({ transactionId: 'com.qelt.vesmoro.wa030:1' })),
  )
  await question.waitFor({ state: 'detached' })
  await button(page, payButton).click({ trial: true })
  expect(await answers.evaluate(answers => answers.length)).toBe(2)
})

test('the user is asked only once about an Apple purchase that a restart has interrupted', async () => {
  const { page, service } = await openShop(rechargeRoute, { phone: 'iphone' })
  const pay = () => button(page, payButton).click()
  await pay()
  await button(page, '支付').waitFor()
  await page.reload()
  service.phone.next('wallet.apple', 'pay')
  await pay()
  await expectToast(page, '充值成功', () => button(dialog(page, /上一笔付款还没有确认/), '确认').click())

  service.phone.next('wallet.apple', 'wait')
  await expectToast(page, '正在等待家长批准', pay)
  await page.clock.fastForward('01:00')
  await expectToast(page, '充值成功', pay)
  service.phone.next('wallet.apple', 'pay')
  await expectToast(page, '充值成功', pay)
})

test('without a wallet nothing is ordered, and an empty list of packs leaves the built-in ones', async () => {
  const { page, service } = await openShop(rechargeRoute, {
    phone: undefined,
    prepare: async (_, service) => service.next('GET /wa/products', { data: [] }),
  })
  await page.getByRole('radio', { name: '230,400 ¥128 送1.4万' }).click()
  await expectToast(page, '当前环境不支持支付', () => button(page, '充值 ¥128').click())
  expect(ordersOf(service).orders.size).toBe(0)
})

test.each([
  [undefined, '去实名认证', 'pages/user/identityAuth/index'],
  [personAged(12), '去监护人验证', 'pages/user/guardian/index'],
])(
  'the gate leads to verification and returns while paying is blocked (%#)',
  async (person, action, route) => {
    const { page } = await openShop(rechargeRoute, {
      prepare: async (_, service) => (identityOf(service).person = person),
    })
    await button(page, action).click()
    await page.locator(`[data-route="${route}"]`).waitFor()
    await page.goBack()
    await button(page, '取消').click()
    await page.locator('[data-route="pages/wa/recharge/index"]').waitFor({ state: 'detached' })
  },
)
