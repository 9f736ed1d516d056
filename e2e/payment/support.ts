import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { openApp } from '../support'
import type { AppOptions } from '../support/app'

export const memberRoute = '/pages/member/index'
export const rechargeRoute = '/pages/wa/recharge/index'
export const wechatStatus = 'POST /payment/wx/order/{orderId}/status'

/** Opens a page on an Android phone, with a clock that the test can move. */
export const openShop = (route: string, { prepare, ...options }: AppOptions = {}) =>
  openApp({
    route,
    phone: 'android',
    ...options,
    async prepare(page, service) {
      await page.clock.install()
      await prepare?.(page, service)
    },
  })

/** Moves the clock from one status check to the next until the condition holds. */
export const pollUntil = (page: Page, condition: () => boolean) =>
  expect
    .poll(async () => condition() || (await page.clock.fastForward(3000), false), { timeout: 20_000 })
    .toBe(true)

/** Gives the phone both attribution SDKs and returns a reader of what they were told. */
export async function recordReports(page: Page) {
  const reports = await page.evaluateHandle(() => {
    const calls: unknown[][] = []
    const record = (...values: unknown[]) => calls.push(values)
    const sdk = { isAvailable: () => true, logAction: record, logPurchase: record }
    Object.assign(window.quenvaleHost!.plugins!, { vesmoroTencentAction: sdk, vesmoroJuliangConvert: sdk })
    return calls
  })
  return () => reports.jsonValue()
}
