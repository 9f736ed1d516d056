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
