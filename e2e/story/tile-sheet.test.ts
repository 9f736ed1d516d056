import { expect, test } from 'vitest'
import { readerPrefOf } from '../../service/story/plays'
import { openApp, waitForTransient } from '../support'
import { harness } from '../support/harness'

async function openSheet(kind: string) {
  const { page, service } = await openApp(harness('TileSheet', { kind }))
  const button = (name: string) => page.getByRole('button', { name })
  return { page, service, button, events: () => page.locator('output').textContent() }
}

test('spending is switched on after a failed save, and again after it was switched off elsewhere', async () => {
  const { page, service, button, events } = await openSheet('enable')
  await button('open').click()
  service.next('POST /app/story/reader/pref', { code: 500, msg: '服务忙' })
  await Promise.all([waitForTransient(page, 'body', '服务忙'), button('开启瓦片消耗').click()])
  expect(await events()).toBe('')

  await page.getByRole('switch', { checked: false }).click()
  await expect.poll(events).toBe('enabled')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  readerPrefOf(service).tileConsumeEnabled = false
  await button('open').click()
  await button('开启瓦片消耗').click()
  await expect.poll(events).toBe('enabled enabled')
  expect(readerPrefOf(service).tileConsumeEnabled).toBe(true)
})

test('without a known balance the sheet still leads to the recharge page', async () => {
  const { page, service, button, events } = await openSheet('recharge')
  await button('open').waitFor()
  service.next('GET /wa/balance', { code: 500 })
  await button('open').click()
  await page.getByRole('radio', { name: /¥30/, checked: true }).waitFor()
  expect(await page.getByRole('dialog').textContent()).toMatch(/瓦片余额不足.*—/)

  await button('立即充值').click()
  await page.waitForURL(/wa\/recharge/)
  expect(await events()).toBe('leave')
})
