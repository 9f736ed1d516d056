import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Route } from '../../src/api/routes'
import { bodiesOf, button, dialog, openApp, requestsTo, topPage, waitForPage } from '../support'
import { signInByEmail } from '../support/captcha'

const expired = { code: 401, msg: '登录已过期' }
const acceptOffer = (page: Page) => button(dialog(page, '请先登录'), '登录').click()

interface Input {
  url: string
  /** Types something and taps "save". */
  enter: (page: Page) => Promise<void>
  /** The call that this sends, and a part of what it holds. */
  call: Route
  sent: object
}

const inputs: Input[] = [
  {
    url: '/pages/world/vault/item-form/index',
    async enter(page) {
      await topPage(page).getByRole('textbox').first().fill('小月的裙子')
      await button(topPage(page), '保存').click()
    },
    call: 'POST /vault/items',
    sent: { name: '小月的裙子' },
  },
  {
    url: '/pages/world/story/play/index?playId=6001',
    async enter(page) {
      await page.getByRole('textbox', { name: '写下你的回应' }).fill('我在听')
      await button(page, '发送').click()
    },
    call: 'POST /app/story/reader/advance',
    sent: { userInput: '我在听' },
  },
  {
    url: '/pages/world/story/play/index?playId=6001',
    async enter(page) {
      await page.getByRole('log').getByRole('article').last().click({ button: 'right' })
      await button(page, /^编辑这一段/).click()
      await dialog(page, '编辑这一段').getByRole('textbox').fill('雨停了。')
      await button(page, '保存').click()
    },
    call: 'POST /app/story/reader/message/edit',
    sent: { content: '雨停了。' },
  },
  {
    url: '/pages/world/story/play/index?playId=6001',
    async enter(page) {
      await button(page, '阅读设置').click()
      await button(page, /提前结束这一章/).click()
      await button(page, '结束并去结算').click()
      await button(page, '本章到这里，去结算').click()
      await button(page, '改写').first().click()
      await topPage(page).getByRole('textbox').fill('一起等到了车')
      await button(page, /收进记忆/).click()
    },
    call: 'POST /app/story/reader/settle/commit',
    sent: {
      choice: 'kept',
      items: expect.arrayContaining([expect.objectContaining({ text: '一起等到了车' })]),
    },
  },
  {
    url: '/pages/world/story/detail/index?id=5006',
    async enter(page) {
      await button(page, '选娃扮演').first().click()
      await button(page, /^月见/).click()
      await page.getByRole('dialog').waitFor({ state: 'detached' })
      await button(page, '开始这段剧情').click()
    },
    call: 'POST /app/story/reader/start',
    sent: { c1: '2001' },
  },
]

test.each(inputs)('what is typed on $url survives an expired login', async ({ url, enter, call, sent }) => {
  const { page, service } = await openApp({ route: url })
  service.next(call, expired)
  await enter(page)
  await acceptOffer(page)
  await signInByEmail(page, service, service.user.email)
  await expect.poll(() => requestsTo(service, call).length).toBe(2)
  expect(bodiesOf(service, call).at(-1)).toMatchObject(sent)
})

test('a page that needs a login opens the login page at once, and stays below it', async () => {
  const { page, service, go } = await openApp({ route: '/pages/help/index' })
  service.next('GET /agent/relation/{agentId}', expired)
  await go('/pages/relation/index?agentId=2001')
  await waitForPage(page, 'pages/auth/login/index')
  await signInByEmail(page, service, service.user.email)
  await waitForPage(page, 'pages/relation/index')
})
