import { expect, test } from 'vitest'
import { sendMessage } from '../../service/messages/messages'
import { button, openApp, topPage, waitForPage } from '../support'
import type { Opened } from '../support/app'
import { signInByEmail } from '../support/captcha'

async function signOut({ page, go }: Opened) {
  await go('/pages/world/user/index')
  await button(page, '设置').click()
  await button(page, '退出登录').click()
}

async function letLoginExpire({ page, service, go }: Opened) {
  service.user.cancelled = true
  await go('/pages/wa/detail/index')
  await button(topPage(page), '登录').click()
}

test.each([
  ['signed out', signOut, 'pages/home/index/index'],
  ['lost the login', letLoginExpire, 'pages/wa/detail/index'],
])('the next user finds nothing of one who has %s', async (_, leave, firstPage) => {
  const app = await openApp()
  const { page, service, go } = app
  sendMessage(service, service.user.id, { type: 2, sourceType: 'notice', title: '退款已到账' })
  const traces = /栗子|月见|松烟|退款已到账|拾光人形/
  const pages = ['world/vault/overview', 'world/murmur', 'message/index', 'world/user']
  await page.getByRole('heading', { name: '月见' }).waitFor()
  for (const name of pages) {
    await go(`/pages/${name}/index`)
    await topPage(page).getByText(traces).first().waitFor()
  }
  await go('/pages/message/index/index')
  await topPage(page).getByText('退款已到账').click()
  await waitForPage(page, 'pages/message/notice/index')
  await go('/pages/world/index/index')
  await button(page, '搜索').click()
  await topPage(page).getByRole('textbox').fill('松烟')
  await page.keyboard.press('Enter')

  await leave(app)
  await signInByEmail(page, service, 'minor@quenvale.test')
  await waitForPage(page, firstPage)
  // A cached record may show only until the response replaces it.
  const seen = await page.evaluateHandle(source => {
    const seen = new Set<string>()
    const look = () =>
      document.body.textContent.match(new RegExp(source, 'g'))?.forEach(text => seen.add(text))
    new MutationObserver(look).observe(document.body, { childList: true, characterData: true, subtree: true })
    look()
    return seen
  }, traces.source)
  for (const name of [...pages, 'message/notice', 'home/index']) {
    await go(`/pages/${name}/index`)
    await waitForPage(page, `pages/${name}/index`)
    await expect.poll(() => topPage(page).locator('.ui-skeleton').count()).toBe(0)
  }
  expect(await seen.evaluate(seen => [...seen])).toEqual([])
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toMatch(traces)
})
