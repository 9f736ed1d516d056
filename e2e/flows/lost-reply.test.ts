import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { calendarOf } from '../../service/calendar/store'
import { submissionsOf } from '../../service/catalogue/store'
import { murmursOf } from '../../service/murmurs/store'
import { vaultOf } from '../../service/vault/store'
import { commentsOf } from '../../service/world/comments'
import type { Route } from '../../src/api/routes'
import { button, openApp, topPage } from '../support'

interface Write {
  url: string
  /** Enters something and taps "save". */
  enter: (page: Page) => Promise<void>
  /** The call that this sends. */
  call: Route
  /** How many such records the service has, or what stands for that. */
  count: (service: LocalService) => number
  /** 1 by default; -1 for what a write uses up. */
  change?: number
}

const writes: Write[] = [
  {
    url: '/pages/world/vault/item-form/index',
    async enter(page) {
      await topPage(page).getByRole('textbox').first().fill('小满的裙子')
      await button(page, '保存').click()
    },
    call: 'POST /vault/items',
    count: service => vaultOf(service).items.length,
  },
  {
    url: '/pages/world/vault/item/index?id=8001',
    async enter(page) {
      await button(page, '更多').click()
      await page.getByRole('menuitem', { name: '复制' }).click()
      await button(page, '确认').click()
    },
    call: 'POST /vault/items/{id}/copy',
    count: service => vaultOf(service).items.length,
  },
  {
    url: '/pages/world/vault/watch/index',
    async enter(page) {
      await button(page, '新增蹲物').click()
      await page.getByRole('textbox', { name: '名称' }).fill('小满的帽子')
      await button(page, '保存').click()
    },
    call: 'POST /vault/watchlist',
    count: service => vaultOf(service).watchlist.length,
  },
  {
    url: '/pages/world/wacal/index/index',
    async enter(page) {
      await button(page, '待办').last().click()
      await page.getByRole('textbox').fill('给小满补妆')
      await button(page, '保存').click()
    },
    call: 'POST /wacal/todos',
    count: service => calendarOf(service).tasks.length,
  },
  {
    url: '/diyVudPage/avatar/plan-submit?name=小满',
    enter: page => button(page, '提交申请').click(),
    call: 'POST /bjd/plans/submission',
    count: service => submissionsOf(service).plans.length,
  },
  {
    url: '/diyVudPage/avatar/plan-detail?id=5001',
    async enter(page) {
      await page.getByRole('textbox', { name: '评论' }).fill('像小满')
      await button(page, '发送').click()
    },
    call: 'POST /app/comment',
    count: service => commentsOf(service).comments.filter(({ content }) => content === '像小满').length,
  },
  {
    url: '/pages/world/murmur/index',
    async enter(page) {
      await button(page, '跳过').click()
      await button(page, '评论').first().click()
      await page.getByRole('textbox').fill('小满也在看')
      await button(page, '发送').click()
    },
    call: 'POST /app/murmur/comment',
    count: service => murmursOf(service).posts.flatMap(({ comments }) => comments).length,
  },
]

/** Keeps the texts of all toasts. */
const watchToasts = (page: Page) =>
  page.addInitScript(() => {
    const shown = new Set<string>()
    Object.assign(self, { shown })
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll('.app-toast')) shown.add(toast.textContent!.trim())
    }).observe(document, { childList: true, subtree: true, characterData: true })
  })

test.each(writes)('$call goes through once when its reply is lost', async ({ change = 1, ...write }) => {
  const { page, service } = await openApp({ route: write.url, prepare: watchToasts })
  const before = write.count(service)
  service.next(write.call, { lose: true })
  await write.enter(page)
  await expect.poll(() => write.count(service)).toBe(before + change)
  await page
    .getByText(/成功|已提交|已新增|已复制|小满/)
    .first()
    .waitFor()
  expect(
    await page.evaluate(() => [...(self as unknown as { shown: Set<string> }).shown].join()),
  ).not.toMatch(/失败|未知/)
  expect(write.count(service)).toBe(before + change)
})
