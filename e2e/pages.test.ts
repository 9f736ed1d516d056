import { expect, test } from 'vitest'
import { openApp } from './support'

test('back, forward and reload follow the page stack', async () => {
  const { page, go } = await openApp()
  const top = () => page.locator('.page-view:not(.covered)').getAttribute('data-route')
  await expect.poll(top).toBe('pages/home/index/index')
  await go('/pages/help/index?topic=a%2520b')
  await expect.poll(top).toBe('pages/help/index')
  expect(page.url()).toContain('#/pages/help/index?topic=a%2520b')
  await page.goBack()
  await expect.poll(top).toBe('pages/home/index/index')
  await page.goForward()
  await expect.poll(top).toBe('pages/help/index')
  await page.reload()
  await expect.poll(top).toBe('pages/help/index')
  await page.goBack()
  await expect.poll(top).toBe('pages/home/index/index')
})
