/*
 * Tests the page that manages a doll's devices: searching, binding, unbinding, and changing a
 * switch and an alias. The doll comes from a storage entry or from `agentId` in the address.
 * Failures are queued on the service for the next matching request, and the outcome is compared on
 * the screen, in `devicesOf` or in the logged request bodies. Two tests depend on timing, with
 * answers that overlap or are held back.
 */
import { expect, test } from 'vitest'
import { devicesOf } from '../../service/routes/device'
import { bodiesOf, expectToast, holdRequests, openApp } from '../support'

const route = '/pages/device/management/index'
const update = 'PUT /device/update/{deviceId}'

test('devices are searched, bound and unbound', async () => {
  const { page, service } = await openApp({ route, storage: { deviceManageAgentId: '2001' } })
  const cards = page.getByRole('article')
  await page.getByRole('article', { name: 'Vesmoro Mini' }).waitFor()
  // The entry is good for one visit: the page removes it once read. The wait above makes sure that
  // this has happened.
  expect(await page.evaluate(() => localStorage.getItem('deviceManageAgentId'))).toBeNull()
  await page.getByRole('textbox', { name: '搜索设备' }).fill(' aa:10:02 ')
  await expect.poll(() => cards.allInnerTexts()).toEqual([expect.stringContaining('书桌上的那只')])
  await page.getByRole('button', { name: '重置' }).click()

  await page.getByRole('button', { name: '添加设备' }).click()
  const code = page.getByRole('dialog').getByRole('textbox')
  // Returns a function, because `expectToast` is given the action to run.
  const submit = (digits: string) => () => code.fill(digits).then(() => code.press('Enter'))
  await expectToast(page, '请输入6位数字验证码', submit('12345'))
  // The answer arrives normally, but its `code` is the word success, which must not pass for a
  // successful binding.
  service.next('POST /device/bind/{agentId}/{code}', { code: 'success' })
  await expectToast(page, '绑定失败', submit('123456'))
  // Letters must not count: without them the input is 123456789, whose first six digits make a
  // complete code.
  await expectToast(page, '设备绑定成功', submit('12ab3456789'))
  await expect.poll(() => cards.count()).toBe(3)

  await cards.first().getByRole('button', { name: '解绑设备' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => cards.count()).toBe(2)
  expect(devicesOf(service).map(({ id }) => id)).toEqual(['6002', '6003'])
})

test('refused changes go back to what the service last accepted', async () => {
  const { page, service } = await openApp({ route: `${route}?agentId=2001` })
  const card = page.getByRole('article').first()
  const toggle = card.getByRole('switch')
  // The delay keeps the first request open while the other two clicks follow. The switch starts on
  // and goes off, on, off; as none of the changes is accepted, it must end on.
  service.next(update, { code: 500, msg: '第一次', delay: 400 })
  service.next(update, { code: 500, msg: '第二次' })
  service.next(update, { code: 500, msg: '第三次' })
  await expectToast(page, '第三次', () => toggle.click({ clickCount: 3 }))
  expect(await toggle.isChecked()).toBe(true)

  const rename = (from: string, to: string) => async () => {
    await card.getByRole('button', { name: from }).click()
    await card.getByRole('textbox').fill(to)
    await card.getByRole('textbox').press('Enter')
  }
  // Removes the three switch requests, so that the comparison at the end sees only renames.
  service.log.length = 0
  await expectToast(page, '备注已保存', rename('月见的小夜灯', ' 床头 '))
  // Trimmed, this equals the saved alias, so no request is sent. That is why two bodies are
  // expected after three renames.
  await rename('床头', '床头 ')()
  service.next(update, { code: 500 })
  await expectToast(page, '操作失败', rename('床头', '窗台'))
  // The refused text stays in the open box for another try.
  expect(await card.getByRole('textbox').inputValue()).toBe('窗台')
  expect(bodiesOf(service, update)).toEqual([{ alias: '床头' }, { alias: '窗台' }])
})

test('a list that is loaded while a change is on its way does not undo it', async () => {
  const { page } = await openApp({ route: `${route}?agentId=2001` })
  const toggle = page.getByRole('switch').first()
  // While the update is held, unbinding another device loads the list again, and that list still
  // carries the old value.
  const release = await holdRequests(page, '**/device/update/*')
  await toggle.click()
  await page.getByRole('button', { name: '解绑设备' }).last().click()
  await page.getByRole('button', { name: '确认' }).click()
  // Waits for the old value to show before the update is let through; the switch must then end on
  // the new one.
  await expect.poll(() => toggle.isChecked()).toBe(true)
  release()
  await expect.poll(() => toggle.isChecked()).toBe(false)
})

test('a failed list is retried, and without a doll nothing can be bound', async () => {
  const { page, service, go } = await openApp({ route })
  await page.getByText('暂无娃娃').waitFor()
  await expectToast(page, '请先从首页选择智能体', () =>
    page.getByRole('button', { name: '添加设备' }).click(),
  )

  service.next('GET /device/bind/{agentId}', { code: 500, msg: '设备服务维护中' })
  await go(`${route}?agentId=2002`)
  await page.getByText('设备服务维护中').waitFor()
  await page.getByRole('button', { name: '重试' }).click()
  await page.getByText('暂无设备').waitFor()
})
