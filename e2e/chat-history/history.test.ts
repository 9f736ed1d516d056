import { expect, test } from 'vitest'
import { chatsOf } from '../../service/chat/history'
import { conversation } from '../chat/support'
import { button, openApp, tapFor, topPage } from '../support'

test('a search leads to its message, and the history is cleared behind a typed word', async () => {
  const filler = Array.from({ length: 30 }, () => '嗯')
  const { page, service } = await openApp({
    route: '/homeCom/chat-history/index?agentId=2001',
    async prepare(_, service) {
      chatsOf(service).sessions = [conversation([...filler, '草莓蛋糕', ...filler])]
    },
  })
  await button(page, /共 61 条对话/).waitFor()
  await page.getByRole('textbox', { name: '搜索聊天内容' }).fill('蛋糕')
  await button(page, /草莓\s*蛋糕/).click()
  const found = page.locator('.flashing')
  expect(await found.textContent()).toContain('草莓蛋糕')
  await expect.poll(async () => Math.abs((await found.boundingBox())!.y - 400)).toBeLessThan(200)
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
})
