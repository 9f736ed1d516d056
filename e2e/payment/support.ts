import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { LocalService } from '../../service'
import { ordersOf } from '../../service/payment/orders'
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

/** Waits until both advertising SDKs run, and returns a reader of the purchases that they were told of. */
export async function recordReports({ phone }: LocalService) {
  await expect
    .poll(() => phone.events)
    .toContainEqual({ name: 'tencent.logAction', details: ['START_APP', {}] })
  const started = phone.events.length
  return () => phone.events.slice(started).map(({ details }) => details as unknown[])
}

/** Has the service confirm the latest order with its next check. */
export function confirmOrder(service: LocalService) {
  const order = [...ordersOf(service).orders.values()].at(-1)!
  Object.assign(order, { outcome: 'SUCCESS', checks: 2 })
}

/** Restarts the app with another user of the same phone. */
export async function signInAs(page: Page, { state }: LocalService, userId: number) {
  const user = state.users.find(({ id }) => id === userId)!
  await page.evaluate(
    ([token, userInfo]) => {
      localStorage.setItem('token', token)
      localStorage.setItem('userInfo', userInfo)
    },
    [JSON.stringify(state.signIn(user)), JSON.stringify(user)],
  )
  await page.reload()
}
