/*
 * Covers what a user meets right after starting the app: the introduction on a new device and the
 * update dialog. The introduction is driven by mouse gestures and must stay away after a reload.
 * The update tests write their settings into the service's configuration and reload, because the
 * page asks for its version while it starts. What the dialog allows then depends on those
 * settings.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { appConfigOf } from '../../service/routes/user'
import { openApp } from '../support'

/**
 * Presses at (200, 400) and moves in three steps, so a `dx` of -60 passes through -20 and -40
 * before the release.
 */
async function swipe(page: Page, dx: number, dy = 0) {
  await page.mouse.move(200, 400)
  await page.mouse.down()
  await page.mouse.move(200 + dx, 400 + dy, { steps: 3 })
  await page.mouse.up()
}

test('the introduction on a new device moves by swipe, wheel and dots, and ends by its button', async () => {
  const { page } = await openApp({ signedIn: false })
  const title = page.locator('.onboarding h2')
  const button = page.locator('.onboarding footer button')
  await button.click()
  // 39 pixels are too few, and 60 across with 80 down counts as vertical, so neither turns the
  // slide. 60 across with 20 down does, and the opposite swipe turns back.
  for (const [dx, dy, expected] of [
    [-39, 0, '和你的 OC 聊天'],
    [-60, 80, '和你的 OC 聊天'],
    [-60, 20, '娃音定制'],
    [60, 0, '和你的 OC 聊天'],
  ] as const) {
    await swipe(page, dx, dy)
    expect(await title.textContent()).toBe(expected)
  }
  await page.mouse.wheel(0, 100)
  await page.getByRole('heading', { name: '娃音定制' }).waitFor()
  await page.getByRole('button', { name: '和你的 OC 聊天' }).click()
  expect(await title.textContent()).toBe('和你的 OC 聊天')
  // Seven swipes are enough to reach the last slide, where the footer button closes the
  // introduction instead of moving on.
  for (let i = 0; i < 7; i++) await swipe(page, -60)
  expect(await title.textContent()).toBe('个性化主页')
  await button.click()
  await title.waitFor({ state: 'detached' })
  await page.reload()
  // `count()` does not wait, so the home page has to be there before it can prove anything.
  await page.locator('[data-route="pages/home/index/index"]').waitFor()
  expect(await title.count()).toBe(0)
})

/**
 * Fields in `update` are laid over an ordinary optional update. The dialog is found by its heading
 * and is already visible on return.
 */
async function openWithUpdate(update: object) {
  const app = await openApp()
  await app.page.locator('.home').waitFor() // an earlier reload would leave the history incomplete
  appConfigOf(app.service).appUpdate = { hasUpdate: true, latestVersion: 'v2.3.0', ...update }
  await app.page.reload()
  const dialog = app.page.getByRole('dialog').filter({ hasText: '发现新版本' })
  await dialog.waitFor()
  return { ...app, dialog }
}

test('a forced update cannot be dismissed', async () => {
  const { page, dialog } = await openWithUpdate({ minSupportedVersion: '99' })
  expect(await dialog.getByRole('button').allTextContents()).toEqual(['立即更新'])
  await page.mouse.click(10, 400)
  await page.keyboard.press('Escape')
  await page.goBack()
  expect(await dialog.isVisible()).toBe(true)
})

test('an update leads to the store, and a skipped one does not come back', async () => {
  const { page, service, dialog } = await openWithUpdate({})
  const storeUrl = `http://localhost:${service.port}/static/brand/mark.svg`
  // The port is known once the service runs, so the address is set afterwards and a second reload
  // fetches it.
  appConfigOf(service).appUpdate.storeUrl = storeUrl
  await page.reload()
  const [store] = await Promise.all([page.waitForEvent('popup'), dialog.getByText('立即更新').click()])
  expect(store.url()).toBe(storeUrl)
  // Opening the store leaves the dialog in place, so the version can still be skipped.
  await dialog.getByText('跳过此版本').click()
  await dialog.waitFor({ state: 'detached' })
  // Without waiting for the check's answer, the absence of the dialog could just mean that it had
  // not come yet.
  await Promise.all([page.waitForResponse(/version\/v1\/check/), page.reload()])
  await page.locator('.page-view').waitFor()
  expect(await dialog.count()).toBe(0)
})
