import { expect, test } from 'vitest'
import { appConfigOf } from '../../service/routes/user'
import { dialog, openApp } from '../support'

test('help: contacts are copied without their labels, and a QR code opens in the viewer', async () => {
  const { page } = await openApp({
    route: '/pages/help/index',
    context: { permissions: ['clipboard-read', 'clipboard-write'] },
  })
  await page.getByRole('button', { name: '复制' }).last().click()
  await page.getByText('已复制').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^\+[\d ]+$/)

  const qrCode = page.getByRole('button', { name: '企业微信客服' })
  const viewer = dialog(page, '图片预览')
  const focused = page.locator(':focus')
  for (const close of [() => page.goBack(), () => viewer.tap(), () => viewer.click()]) {
    await qrCode.press('Enter')
    await viewer.and(focused).getByText('2 / 2').waitFor()
    await close()
    await viewer.waitFor({ state: 'detached' })
    await qrCode.and(focused).waitFor()
  }
  expect(page.url()).toContain('pages/help/index')
})

test('about: only the filings that exist, each linked to its record', async () => {
  const { page, service } = await openApp({ route: '/' })
  Object.assign(appConfigOf(service).pubConfig, {
    year: 'Copyright © 2031',
    beianGaNum: '沪公网安备 3100-2000号',
    beianIcpNum: 'null',
  })
  await page.evaluate(() => void (location.hash = '/pages/Regarding/index'))
  const legal = page.locator('.page-view:not([aria-hidden]) footer')
  await legal.getByText('© 2031 Quenvale', { exact: true }).waitFor()
  expect(await legal.getByRole('button').count()).toBe(1)
  await legal.getByRole('button').click()
  await expect.poll(() => page.locator('iframe').getAttribute('src')).toMatch(/\?recordcode=31002000$/)
})
