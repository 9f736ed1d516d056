import type { Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { identityOf } from '../../service/account/identity'
import { appConfigOf } from '../../service/routes/user'
import { openApp } from '../support'
import { topRoute } from './support'

const updateCheck = '**/app/version/v1/check'
const update = (forceUpdate: boolean) => ({
  json: { code: 0, data: { hasUpdate: true, latestVersion: '9.0', forceUpdate } },
})

test.each(['/', '/pages/help/index'])('starting on %s, the age question waits for the update', async link => {
  const { page, service } = await openApp({
    link,
    async prepare(page, service) {
      Object.assign(appConfigOf(service).pubConfig, { loginAgeConfirmationEnabled: true })
      identityOf(service).person = undefined
      await page.route(updateCheck, route => route.fulfill(update(false)))
    },
  })
  const later = page.getByRole('button', { name: '稍后再说' })
  await later.click({ trial: true })
  await page.touchscreen.tap(8, 420) // beside the card
  await later.dblclick()
  await page.getByRole('button', { name: '未满18周岁' }).click({ trial: true })
  expect(service.log.filter(({ route }) => route.includes('age-confirmation'))).toEqual([])
})

test('a forced update covers a page that a link opened, and back does not close it', async () => {
  const { page } = await openApp({
    link: '/pages/help/index',
    prepare: page => page.route(updateCheck, route => route.fulfill(update(true))),
  })
  const now = page.getByRole('button', { name: '立即更新' })
  await now.waitFor()
  await page.goBack()
  await expect.poll(() => page.url()).toContain('pages/help/index')
  expect(await topRoute(page)()).toBe('pages/help/index')
  await now.click({ trial: true })
})

test('of two dialogs the newer is on top and takes taps and back; then the older works again', async () => {
  let check: Route | undefined
  const { page } = await openApp({
    route: '/pages/world/user/index',
    prepare: page => page.route(updateCheck, route => void (check = route)),
  })
  await page.getByRole('button', { name: '设置' }).click()
  const help = page.getByRole('button', { name: '帮助与反馈' })
  await help.waitFor()
  await check!.fulfill(update(false))
  const later = page.getByRole('button', { name: '稍后再说' })
  await later.click({ trial: true })
  const layers = await page
    .locator('[role=dialog]')
    .evaluateAll(all =>
      all
        .sort((a, b) => +getComputedStyle(a).zIndex - +getComputedStyle(b).zIndex)
        .map(layer => !!layer.closest('[inert]')),
    )
  expect(layers).toEqual([true, false])
  await page.goBack()
  await later.waitFor({ state: 'detached' })
  await help.click()
  await expect.poll(topRoute(page)).toBe('pages/help/index')
})

test('a layer that closes while its page is being covered returns no focus to that page', async () => {
  const { page, go } = await openApp({ route: '/pages/world/user/index' })
  await page.getByRole('button', { name: '设置' }).press('Enter')
  const help = await page.getByRole('button', { name: '帮助与反馈' }).elementHandle()
  await page.evaluate(() => {
    // The slide goes on until the test ends.
    Element.prototype.animate = new Proxy(Element.prototype.animate, {
      apply: (animate, element, [frames, timing]) => animate.call(element, frames, frames ? 600_000 : timing),
    })
  })
  await go('/pages/help/index')
  await expect.poll(topRoute(page)).toBe('pages/help/index')
  await help!.dispatchEvent('click') // closes the settings
  await page.locator('[role=dialog]').waitFor({ state: 'detached' })
  expect(await page.locator('.page-view[aria-hidden] :focus').count()).toBe(0)
})
