import type { Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { pushSettingOf } from '../../service/messages/push'
import { bodiesOf, button, expectToast, openApp } from '../support'

const pushPage = '/pages/settings/push/index'

test('a push switch ends on what the service has stored, however its requests end', async () => {
  const { page, service } = await openApp({
    route: pushPage,
    prepare: async (_, service) =>
      service.next('GET /user/push-setting', { data: { followEnabled: 0, commentEnabled: false } }),
  })
  const follow = page.getByRole('switch', { name: '新增关注' })
  await expect.poll(() => page.getByRole('switch', { name: '评论与回复' }).isChecked()).toBe(false)
  service.next('PUT /user/push-setting', { code: 500 })
  await expectToast(page, '保存失败，请重试', () => follow.click())
  expect(await follow.isChecked()).toBe(true)

  const requests: Route[] = []
  await page.route('**/push-setting', route => (requests.push(route) > 1 ? route.continue() : undefined))
  await follow.click({ clickCount: 3 })
  await expect.poll(() => requests).toHaveLength(1)
  await requests[0].abort()
  await expect.poll(() => bodiesOf(service, 'PUT /user/push-setting')).toHaveLength(4)
  expect([await follow.isChecked(), pushSettingOf(service).followEnabled]).toEqual([false, false])

  await page.getByRole('switch', { name: '接收推送通知' }).click()
  await expect.poll(() => bodiesOf(service, 'PUT /user/push-setting').at(-1)).toEqual({ pushEnabled: false })
  expect(await follow.isDisabled()).toBe(true)
  expect(await page.getByText('系统通知').count()).toBe(0)
})

test('on Android a refused permission leads to the system settings the next time', async () => {
  const { page, service } = await openApp({ route: pushPage, phone: 'android' })
  const row = (state: string) => button(page, `消息通知 ${state}`)
  service.phone.next('notifications.request', 'denied')
  await row('未开启').click()
  await expectToast(page, '消息通知未开启', () => button(page, '开启通知').click())

  service.phone.next('notifications.settings', 'cancel')
  await row('未开启').click()
  await button(page, '开启通知').click()
  await button(page, '前往设置').click()
  service.phone.next('notifications.settings', 'authorized')
  await row('系统未开启').click()
  await button(page, '前往设置').click()

  await row('已开启').click()
  await button(page, '关闭通知').click()
  await row('未开启').waitFor()
})

test('binding shows what is bound or offered, and survives a refusal and a lost reply', async () => {
  const { page, service } = await openApp({ route: '/pages/settings/accountBinding/index', phone: 'android' })
  const rows = () =>
    page
      .getByRole('listitem')
      .allTextContents()
      .then(all => all.map(text => text.replace(/\s/g, '')))
  await expect.poll(rows).toEqual(['QQ已绑定', '微信绑定', 'Apple已绑定'])

  service.phone.next('oauth.login', 'allow')
  service.next('POST /user/oauth/bindThird', { code: 500, msg: '该微信已注册' })
  await expectToast(page, '该微信已注册', () => button(page, '绑定').click())
  service.phone.next('oauth.login', 'allow')
  service.next('POST /user/oauth/bindThird', { lose: true })
  service.next('GET /user/oauth/bindings', { code: 500 })
  await expectToast(page, '结果未知', () => button(page, '绑定').click())
  service.phone.next('oauth.login', 'allow')
  await expectToast(page, '绑定成功', () => button(page, '绑定').click())
  await expect.poll(rows).toContain('微信已绑定')
  expect(bodiesOf(service, 'POST /user/oauth/bindThird')[1]).toMatchObject({ provider: 'wechat' })
})
