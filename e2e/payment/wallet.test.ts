import { expect, test } from 'vitest'
import { button, holdRequests, openApp, requestsTo } from '../support'

const route = '/pages/wa/detail/index'

test('a failed page of the wallet is requested again', async () => {
  const { page, service } = await openApp({ route })
  await page.getByRole('article').first().waitFor()
  service.next('GET /wa/transactions', { code: 500, msg: '服务忙' })
  await page.getByRole('article').first().hover()
  await page.mouse.wheel(0, 5000)
  await button(page, '重试').click()
  await page.getByText('已展示全部记录').scrollIntoViewIfNeeded()
  await page.getByText('+10,800', { exact: true }).last().waitFor()
  expect(requestsTo(service, 'GET /wa/transactions').map(({ query }) => query.page)).toEqual(['1', '2', '2'])
})

test('a filter chosen during a load wins', async () => {
  const { page, service } = await openApp({ route })
  await page.getByRole('article').first().waitFor()
  const release = await holdRequests(page, /type=CHAT/)
  await button(page, '聊天消耗').click()
  await button(page, '充值').click()
  await page.getByText('微信支付').waitFor()
  const late = page.waitForResponse(/type=CHAT/)
  release()
  await (await late).finished()
  expect(await page.getByRole('article').count()).toBe(1)
  expect(requestsTo(service, 'GET /wa/transactions')[0].query).toEqual({ page: '1', limit: '20' })
})
