/*
 * Opens pages two minutes before midnight, lets the page's clock pass it and checks that the dates
 * and the check-in button change without a reload. Only the browser's clock is moved; the service
 * stays on real time, so its check-in record is set by hand on both sides of midnight.
 */
import { expect, test } from 'vitest'
import { chatsOf } from '../../service/chat/history'
import { checkinOf } from '../../service/routes/wa'
import { conversation } from '../chat/support'
import { openApp, topPage } from '../support'

const lateEvening = new Date(2030, 2, 5, 23, 58)

test.each([
  ['/pages/home/index/index', ['3 月 5 日 · 周二', '已签到'], ['3 月 6 日 · 周三', '签到']],
  ['/pages/wa/tasks/index', ['5', '已签到'], ['6', '签到']],
  ['/homeCom/chat-history/index?agentId=2001', ['今天 23:50'], ['昨天 23:50']],
  ['/homeCom/chat-history/detail?agentId=2001&sessionId=s0', ['今天 23:50'], ['昨天 23:50']],
])('the page %s stays open overnight and turns to the new day', async (route, evening, morning) => {
  const { page, service } = await openApp({
    route,
    async prepare(page, service) {
      // 23:58 minus 8 minutes is 23:50, the time that the chat rows expect first as today's and
      // then as yesterday's.
      const createdAt = +lateEvening - 8 * 60_000
      chatsOf(service).sessions = [{ ...conversation([{ content: '晚安', createdAt }]), createdAt }]
      // Uses the real date, not the evening's, as the service does not share the page's clock. The
      // `sv` locale writes it as year-month-day.
      Object.assign(checkinOf(service), { lastDay: new Date().toLocaleDateString('sv'), amount: 20 })
      await page.clock.install({ time: lateEvening })
    },
  })
  const shows = async (texts: string[]) => {
    for (const text of texts) await topPage(page).getByText(text, { exact: true }).first().waitFor()
  }
  await shows(evening)
  checkinOf(service).lastDay = ''
  // Three minutes from 23:58 lead to 00:01.
  await page.clock.fastForward(3 * 60_000)
  await shows(morning)
  expect(await topPage(page).getByText(evening[0], { exact: true }).count()).toBe(0)
})
