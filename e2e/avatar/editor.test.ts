import { expect, test } from 'vitest'
import { ownDrafts } from '../../service/avatar/drafts'
import { ordersOf } from '../../service/payment/orders'
import type { AvatarDraftBody } from '../../src/api/modules/avatar'
import { confirmOrder, openShop, pollUntil } from '../payment/support'
import {
  bodiesOf,
  button,
  chooseFiles,
  dialog,
  expectToast,
  holdRequests,
  openApp,
  requestsTo,
  tab,
  tapAt,
  tapFor,
  waitForPage,
} from '../support'
import { replacePassword, signInByEmail } from '../support/captcha'
import { editorRoute, pressed, tapWhenIdle, whenIdle } from './support'

const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
  'base64',
)

test('a tint and a makeup of the user’s own are saved, and are there after a reload', async () => {
  const { page, service } = await openApp({ route: `/${editorRoute}?draftId=7002` })
  await pressed(page, /玻璃眼/).waitFor({ timeout: 60_000 }) // an old draft, with its eyes directly under 眉眼
  await tapWhenIdle(button(page, '妆面'))
  await tapWhenIdle(tab(page, '美瞳'))
  await tapWhenIdle(button(page, /双色美瞳/))
  await tapWhenIdle(button(page, '打开调色'))
  const picker = dialog(page, '调色设置')
  const figures = picker.getByRole('status')
  await tapAt(picker.getByRole('img', { name: '色相' }), 0.05, 0.5)
  await button(picker, '#FFFFFF').click()
  await expect.poll(() => figures.innerText()).toMatch(/H 1(79|80|81)\s+S 0%\s+V 100%/)
  await picker.getByRole('img', { name: '饱和度与明度' }).hover()
  await page.mouse.down()
  await page.mouse.move(389, 0)
  await page.mouse.up()
  await expect.poll(() => figures.innerText()).toMatch(/S 100%\s+V 100%/)
  await button(picker, '#4E9AF1').click()
  await picker.getByRole('radio', { name: '左眼' }).click()
  await button(picker, '确认').click()
  await whenIdle(page)
  await tapFor(button(page, '保存'), '保存成功')
  const lastSaved = () => bodiesOf(service, 'POST /bjd/drafts').at(-1) as unknown as AvatarDraftBody
  const lastParams = () => JSON.parse(lastSaved().components.at(-1)!.componentParams) as object
  expect(lastParams()).toMatchObject({ selectedColor: '#4E9AF1', selectedMaskMode: 'left' })

  await tab(page, '全妆').click()
  await tapWhenIdle(button(page, /自定义妆面/))
  const custom = dialog(page, '自定义妆面')
  await tapFor(button(custom, '下载PSD'), '文件已下载')
  const upload = (name: string, mimeType: string) => () =>
    chooseFiles(button(custom, '上传（PNG）'), { name, mimeType, buffer: pixel })
  await expectToast(page, '请上传PNG格式图片', upload('face.jpg', 'image/jpeg'))
  await expectToast(page, '上传成功', upload('FACE.PNG', 'image/png'))
  await tapFor(button(custom, '应用'), '应用成功')
  await tapFor(button(page, '保存'), '保存成功')
  const { id, resourceUrl, components } = lastSaved()
  expect([id, service.files.has(resourceUrl)]).toEqual(['7002', true])
  expect(lastParams()).toMatchObject({ functionType: 6, resourceUrl })

  await page.reload()
  await pressed(page, /小扇子/).waitFor({ timeout: 60_000 })
  await tapWhenIdle(button(page, '购物车'))
  await button(page, '确认下单').click()
  await button(dialog(page, '确认订单'), '返回').click()
  expect(requestsTo(service, 'POST /bjd/drafts')).toHaveLength(3)
  expect(lastSaved()).toMatchObject({ id, resourceUrl, components })

  await page.setViewportSize({ width: 667, height: 375 })
  for (const name of ['服装', '妆面', '购物车']) await button(page, name).click({ trial: true })
})

test('a match code copies a friend’s design; a design that fails to load cannot be overwritten', async () => {
  const { page, service } = await openApp({ route: '/diyVudPage/avatar/model-select' })
  await button(page, '匹配码').click()
  const asking = dialog(page, '请输入搭配码')
  for (const [code, reason] of [
    ['', '请输入搭配码'],
    ['a/b?', '搭配码不存在'],
  ]) {
    await asking.getByRole('textbox').fill(code)
    await button(asking, '确认').click()
    await asking.getByRole('alert').getByText(reason).waitFor()
  }
  service.next('GET /bjd/drafts/{draftId}', { code: 500, msg: '服务忙' })
  await asking.getByRole('textbox').fill('QV7011')
  await asking.getByRole('textbox').press('Enter')
  await button(page, '重试').waitFor()
  expect(await button(page, '保存').count()).toBe(0)
  await button(page, '重试').click()
  await button(page, '修改名称 阿迟的月白').waitFor()
})

test('a design follows another device after half an hour, but not while it is changed or ordered here', async () => {
  const { page, service } = await openShop(`/${editorRoute}?draftId=7001`)
  const draft = ownDrafts(service).find(({ id }) => id === '7001')!
  const naming = (name: string) => button(page, `修改名称 ${name}`)
  await pressed(page, /玻璃眼/).waitFor({ timeout: 60_000 })
  await whenIdle(page)
  await tapFor(button(page, '保存'), '保存成功')
  expect(requestsTo(service, 'POST /bjd/drafts')).toHaveLength(1)

  draft.name = '小栗子'
  await page.clock.fastForward('31:00')
  await naming('小栗子').waitFor()
  await tapWhenIdle(button(page, /星河/))
  await pressed(page, /星河/).waitFor()
  await whenIdle(page)
  draft.name = '栗栗'
  await page.clock.fastForward('31:00')
  await tapFor(button(page, '保存'), '保存成功')
  expect(draft.name).toBe('小栗子')

  await button(page, '购物车').click()
  await page.getByRole('checkbox', { name: /六分素体/ }).click()
  await button(page, '确认下单').click()
  const order = dialog(page, '确认订单')
  await order.getByText('合计：￥512.80').waitFor()
  draft.totalPrice = 100
  await page.clock.fastForward('31:00')
  service.phone.next('wallet.pay', 'pay')
  await button(order, '结算').click()
  await button(dialog(page, /支付方式/), /确认支付/).click()
  await pollUntil(page, () => draft.isPaid === '1')
  expect(bodiesOf(service, 'POST /payment/wx/prepay')).toMatchObject([{ amount: 51280 }])
  await waitForPage(page, 'diyVudPage/avatar/pay-success')
})

test('what is changed before an order turns out to be paid becomes a new design', async () => {
  const { page, service } = await openShop(`/${editorRoute}?draftId=7002`)
  const order = dialog(page, '确认订单')
  async function pay() {
    await tapWhenIdle(button(page, '购物车'))
    await button(page, '确认下单').click()
    await button(order, '结算').click()
    await button(dialog(page, /支付方式/), /确认支付/).click()
  }
  const release = await holdRequests(page, '**/bjd/order/generate/*', 1)
  await pay()
  await button(order, '返回').click()
  release()
  await expect.poll(() => ordersOf(service).orders.size).toBe(1)

  ordersOf(service).nextOutcomes.push('NOTPAY')
  service.phone.next('wallet.pay', 'leave')
  await pay()
  await expect.poll(() => service.phone.prompts).toHaveLength(1) // not for the order that was left before
  await button(order, '返回').click()
  await tapWhenIdle(button(page, /星河/))
  await pressed(page, /星河/).waitFor()
  await whenIdle(page)
  confirmOrder(service)
  const isPaid = () => ownDrafts(service).some(({ id, isPaid }) => id === '7002' && isPaid === '1')
  await expectToast(page, '您已支付完成', () => pollUntil(page, isPaid))
  await tapFor(button(page, '保存'), '保存成功')
  await page.waitForURL(/draftId=7101/)
})

test('a design that was paid on another device is not ordered again, and what is changed becomes a new one', async () => {
  const { page, service } = await openApp({ route: `/${editorRoute}?draftId=7002` })
  const ordered = ownDrafts(service).find(({ id }) => id === '7002')!
  async function choose(part: RegExp) {
    await tapWhenIdle(button(page, part))
    await pressed(page, part).waitFor()
    await whenIdle(page)
  }
  await pressed(page, /玻璃眼/).waitFor({ timeout: 60_000 })
  ordered.isPaid = '1'
  await choose(/玻璃眼/) // as it was
  await button(page, '购物车').click()
  await tapFor(button(page, '确认下单'), '该搭配已下单')
  await button(page, '取消').click()
  await choose(/星河/)
  await button(page, '购物车').click()
  await tapFor(button(page, '确认下单'), '已复制副本')
  await page.waitForURL(/draftId=7101/)
  expect(await dialog(page, '确认订单').count()).toBe(0)

  ownDrafts(service).find(({ id }) => id === '7101')!.isPaid = '1'
  await choose(/玻璃眼/)
  await tapFor(button(page, '保存'), '已复制副本')
  await page.waitForURL(/draftId=7102/)
  expect(ordered.components).toBeUndefined()
})

test('a design outlasts a reload, a new password and a sign-in; another user does not get it', async () => {
  const { page, service } = await openApp({ route: `/${editorRoute}?id=1`, signedIn: false })
  async function goToSignIn() {
    await tapWhenIdle(button(page, '保存'))
    await page.getByText('需要登录才能操作，是否前往登录？').waitFor()
    await button(page, '登录').click()
  }
  await tapWhenIdle(button(page, /星河/))
  await pressed(page, /星河/).waitFor()
  await whenIdle(page)
  await page.reload()
  await pressed(page, /星河/).waitFor({ timeout: 60_000 })
  await goToSignIn()
  await page.getByRole('tab', { name: /密码/ }).click()
  await button(page, '忘记密码?').click()
  await replacePassword(page, service, 'Porcelain-7')
  await signInByEmail(page, service, 'demo@quenvale.test', 'Porcelain-7')
  await pressed(page, /星河/).waitFor()
  await page.waitForURL(/draftId=7101/) // the tapped save goes on after the login
  expect(requestsTo(service, 'POST /bjd/drafts')).toHaveLength(1)
  await page.reload()
  await pressed(page, /星河/).waitFor({ timeout: 60_000 })

  await tapWhenIdle(button(page, /玻璃眼/))
  await pressed(page, /玻璃眼/).waitFor()
  await whenIdle(page)
  service.next('POST /user/image', { code: 401, msg: '登录已过期' })
  await button(page, '保存').click()
  await button(dialog(page, '请先登录'), '登录').click()
  await signInByEmail(page, service, 'friend@quenvale.test')
  await waitForPage(page, 'pages/home/index/index')
})
