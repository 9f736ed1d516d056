import { expect, test } from 'vitest'
import { followMessage, sendMessage } from '../../service/messages/messages'
import { pushDevicesOf, tapNotification } from '../../service/messages/push'
import { bodiesOf, button, openApp } from '../support'

const centre = '/pages/message/index/index'

test('a tap that starts the app opens its page once, and a notification that arrives can be tapped', async () => {
  const tap = { payload: JSON.stringify({ sourceType: 'notice' }) }
  const { page, service } = await openApp({
    phone: 'iphone',
    prepare: async (_, service) => tapNotification(service, tap),
  })
  const pages = () => page.evaluate(() => history.state.pages)
  await page.getByText('最近消息').waitFor()
  await expect
    .poll(() => bodiesOf(service, 'POST /user/devices'))
    .toMatchObject([{ platform: 'ios', deviceModel: 'Simulated iphone' }])

  sendMessage(service, service.user.id, { type: 2, sourceType: 'notice', title: '新公告' })
  await page.getByRole('button', { name: '模拟通知' }).click()
  await page.getByRole('main').getByText('新公告').waitFor()
  sendMessage(service, service.user.id, followMessage(service.state.users[1]))
  await page.getByRole('button', { name: '模拟通知' }).click()
  await expect.poll(pages).toEqual(['/', centre, '/pages/world/user/index?userId=1002'])
})

test('logging out removes the device while the token is still valid', async () => {
  const { page, service } = await openApp({ route: '/pages/world/user/index', phone: 'iphone' })
  await expect.poll(() => pushDevicesOf(service).size).toBe(1)
  await button(page, '设置').click()
  await button(page, '退出登录').click()
  await expect.poll(() => pushDevicesOf(service).size).toBe(0)
})

test('Android registers only with consent, which the message centre asks for', async () => {
  const { page, service, go } = await openApp({ route: centre, phone: 'android' })
  await button(page, '开启通知').waitFor()
  expect(pushDevicesOf(service).size).toBe(0)
  service.phone.next('notifications.request', 'authorized')
  await button(page, '开启通知').click()
  await expect.poll(() => pushDevicesOf(service).size).toBe(1)

  await go('/pages/settings/push/index')
  await button(page, '消息通知 已开启').click()
  await button(page, '关闭通知').click()
  await expect.poll(() => pushDevicesOf(service).size).toBe(0)
})

test('on Android a permission granted in the system counts as consent', async () => {
  const { page, service } = await openApp({ phone: 'android' })
  await page.getByRole('navigation', { name: 'Quenvale' }).waitFor()
  await page.evaluate(() => {
    localStorage.setItem('localPhone.notifications', 'authorized')
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await expect.poll(() => pushDevicesOf(service).size).toBe(1)
})
