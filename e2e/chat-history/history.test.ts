import { expect, test } from 'vitest'
import { chatsOf } from '../../service/chat/history'
import { bubbles, conversation, openChat } from '../chat/support'
import { button, holdRequests, openApp, requestsTo, tapFor, topPage, waitForPage } from '../support'

test('a search leads to its message, and the history is cleared behind a typed word', async () => {
  const filler = Array.from({ length: 100 }, () => '嗯')
  const { page, service, go } = await openChat([conversation([...filler, '草莓蛋糕', ...filler])])
  await expect.poll(() => bubbles(page)).not.toEqual([])
  await go('/homeCom/chat-history/index?agentId=2001')
  await button(page, /共 201 条对话/).waitFor()
  await page.getByRole('textbox', { name: '搜索聊天内容' }).fill('蛋糕')
  await button(page, /草莓\s*蛋糕/).click()
  const found = page.locator('.flashing')
  expect(await found.textContent()).toContain('草莓蛋糕')
  await expect.poll(async () => Math.abs((await found.boundingBox())!.y - 400)).toBeLessThan(200)
  expect(await page.locator('.history-bubble').count()).toBeLessThan(100)
  await button(topPage(page), '返回').click()

  async function clear(toast: string) {
    await button(page, '更多').click()
    await page.getByText('删除所有聊天记录').click()
    await page.getByPlaceholder('确认').fill('确认')
    await tapFor(button(page, /^删除$/), toast)
    await page.getByPlaceholder('确认').waitFor({ state: 'detached' })
  }
  service.next('POST /app/chat/history/clear', { code: 500, msg: '服务忙' })
  await clear('服务忙')
  await button(page, /草莓\s*蛋糕/).waitFor()
  await clear('聊天记录已清除')
  await page.getByText('暂无聊天记录').waitFor()
  expect(chatsOf(service).sessions).toEqual([])

  await button(topPage(page), '返回').click()
  await waitForPage(page, 'pages/world/chat/index')
  expect(await bubbles(page)).not.toContain('嗯')
})

test('sessions and hits come in pages, and a late search does not replace a newer one', async () => {
  const { page, service } = await openApp({
    route: '/homeCom/chat-history/index?agentId=2001',
    async prepare(_, service) {
      chatsOf(service).sessions = Array.from({ length: 21 }, (_, n) =>
        conversation([n ? '红茶' : '蛋糕和红茶'], n),
      )
    },
  })
  async function pagesUntilEnd(route: 'sessions' | 'chat-search') {
    await expect
      .poll(async () => {
        await page.mouse.wheel(0, 2000)
        return page.getByText('没有更多了').isVisible()
      })
      .toBe(true)
    return requestsTo(service, `GET /agent/{agentId}/${route}`).map(
      ({ query }) => `${query.page}/${query.limit}`,
    )
  }
  await button(page, /对话记录/)
    .first()
    .hover()
  expect(await pagesUntilEnd('sessions')).toEqual(['1/10', '2/10', '3/10'])

  const field = page.getByRole('textbox', { name: '搜索聊天内容' })
  async function search(keyword: string) {
    await field.fill(keyword)
    await field.press('Enter')
  }
  await search('红茶')
  await button(page, /红茶/).first().waitFor()
  expect(await pagesUntilEnd('chat-search')).toEqual(['1/20', '2/20'])

  const release = await holdRequests(page, '**/chat-search?keyword=x*')
  await search('x')
  await search('蛋糕')
  await button(page, /蛋糕/).waitFor()
  const late = page.waitForResponse('**/chat-search?keyword=x*')
  release()
  await (await late).finished()
  expect(await page.locator('.hit').allTextContents()).toEqual(['蛋糕'])

  await button(page, '取消').click()
  await button(page, /对话记录/)
    .first()
    .waitFor()
  expect(await field.inputValue()).toBe('蛋糕')
})

test('only the marked message is played, and a failure clears the mark', async () => {
  const { page, service } = await openApp({
    route: '/homeCom/chat-history/detail?agentId=2001&sessionId=s0',
    async prepare(_, service) {
      chatsOf(service).sessions = [conversation(['a', 'b'].map(audioId => ({ audioId, content: '晚安' })))]
    },
  })
  const [first, second] = [0, 1].map(index => page.locator('.history-bubble .play').nth(index))
  const marks = () => Promise.all([first, second].map(play => play.getAttribute('aria-pressed')))
  const release = await holdRequests(page, '**/agent/audio/a', 1)
  await first.click()
  expect(await marks()).toEqual(['true', 'false'])
  await first.click()
  expect(await marks()).toEqual(['false', 'false'])
  const late = page.waitForResponse('**/agent/audio/a')
  release()
  await (await late).finished()

  const played: string[] = []
  await page.route('**/agent/play/*', route => {
    played.push(route.request().url())
    return route.abort()
  })
  expect(await marks()).toEqual(['false', 'false'])
  await tapFor(second, '音频播放失败')
  expect(new Set(played).size).toBe(1)
  service.next('POST /agent/audio/{audioId}', { code: 500 })
  await tapFor(first, '获取音频失败')
  expect(await marks()).toEqual(['false', 'false'])
})
