import { expect, test } from 'vitest'
import { identityOf, personAged } from '../../service/account/identity'
import { minorDailyLimitMinutes, usageToday } from '../../service/routes/usage'
import { button, openApp } from '../support'
import { consentAsGuardian } from './support'

const chat = '/pages/world/chat/index?agentId=2002'

const openAsMinor = (secondsLeft: number, route?: string) =>
  openApp({
    route,
    async prepare(page, service) {
      identityOf(service).person = personAged(15)
      usageToday(service).chat = minorDailyLimitMinutes * 60 - secondsLeft
      await page.clock.install()
    },
  })

/** The state that the last run left behind: two hours of continuous use. */
const afterTwoHours = () => ({ usageTimerState: { continuousSeconds: 7200, savedAt: Date.now() } })

test("a minor's last minutes run down to the limit, which a guardian lifts", async () => {
  const app = await openAsMinor(115, chat)
  const { page } = app
  await page.getByText('今日还可使用 2 分钟').waitFor()
  await page.clock.fastForward(55_000)
  await page.getByText('今日还可使用 1 分钟').waitFor()
  await page.clock.fastForward(60_000)
  await button(page, '去完成监护人验证').click()
  await consentAsGuardian(app)
  await page
    .getByRole('dialog', { name: '需完成监护人验证', includeHidden: true })
    .waitFor({ state: 'detached' })
  await page.getByRole('textbox').first().fill('我回来了')
})

test('the limit ends a minimised call, and a new call ends at once', async () => {
  const { page, service } = await openAsMinor(59)
  const call = page.locator('[data-guide=call]')
  await call.click()
  await page.getByRole('timer').waitFor()
  await button(page, '回聊天').click()
  await page.locator('.call-bubble').waitFor()
  await page.clock.fastForward(59_000)
  await page.locator('.call-bubble').waitFor({ state: 'detached' })
  await expect.poll(() => usageToday(service).voice).toBeGreaterThan(30)

  await call.click()
  await page.getByText('今日使用时长已到').first().waitFor()
  await button(page, '我知道了 · 退出').click()
  await page.locator('.call-page').waitFor({ state: 'detached' })
})

test('after a guardian has consented, the earlier block does not end the next call', async () => {
  const app = await openAsMinor(0, '/pages/user/guardian/index')
  const { page } = app
  const isBlocked = () => page.evaluate(() => localStorage.usageTimerState?.includes('"blocked":true'))
  await expect.poll(isBlocked).toBe(true)
  await consentAsGuardian(app)
  await page.locator('[data-guide=call]').click()
  await page.getByRole('timer').waitFor()
})

test('after two hours the chat asks for a rest until it is answered', async () => {
  const { page } = await openApp({ route: chat, storage: afterTwoHours() })
  const title = page.getByRole('dialog', { name: '已经陪你 2 小时 啦' })
  await title.waitFor()
  await page.reload()
  await page.getByText('下次提醒 04:00:00').waitFor()
  await page.touchscreen.tap(20, 60)
  await button(page, '知道了，再聊一会儿').click()
  await title.waitFor({ state: 'detached' })
})

test('a rest ends the call', async () => {
  const { page } = await openApp({ storage: afterTwoHours() })
  await page.locator('[data-guide=call]').click()
  await button(page, '休息一下 · 结束通话').click()
  await page.locator('.call-page').waitFor({ state: 'detached' })
  expect(await page.locator('.call-bubble').count()).toBe(0)
})
