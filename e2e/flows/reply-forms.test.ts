import type { APIResponse, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp, topPage } from '../support'
import { isCall } from './visit'

interface Reply {
  code: unknown
  data: unknown
}

/** Puts a bare list into a page, and takes another one out of its page. */
function otherList(data: unknown) {
  if (Array.isArray(data)) return { records: data }
  const { list } = Object(data) as { list?: unknown }
  return Array.isArray(list) ? list : data
}

/** Changes every reply that holds a record or a list. The bound devices are left alone, because they need a code. */
const answerAs = (form: (reply: Reply) => unknown) => (page: Page) =>
  page.route(/\/chat\/(?!device\/)/, async route => {
    if (!isCall(route.request())) return route.continue()
    let response: APIResponse
    let reply: Reply
    try {
      response = await route.fetch()
      if (!response.headers()['content-type']?.includes('json')) return await route.fulfill({ response })
      reply = await response.json()
    } catch {
      return // the test has ended
    }
    const isChanged = reply.code === 0 && reply.data && typeof reply.data === 'object'
    await route.fulfill({ response, json: isChanged ? form(reply) : reply })
  })

test.each([
  '/pages/home/index/index',
  '/pages/world/index/index',
  '/pages/avatar/index',
  '/pages/world/vault/overview/index',
  '/pages/world/user/index',
])('%s shows the same in whatever form the service answers', async route => {
  const usual = await openApp({ route })
  await usual.page.waitForLoadState('networkidle')
  const text = await topPage(usual.page).innerText()
  for (const form of [
    ({ data }: Reply) => ({ code: 0, data: { code: 0, data: otherList(data) } }),
    ({ data }: Reply) => data,
  ]) {
    const { page } = await openApp({ route, prepare: answerAs(form) })
    await expect.poll(() => topPage(page).innerText()).toBe(text)
  }
})
