import { expect, test } from 'vitest'
import { bodiesOf, button, openApp, tapFor } from '../support'
import { harness } from '../support/harness'

test('a failed link is requested again, and the card is saved', async () => {
  const route = 'POST /app/chat/share'
  const { page, service } = await openApp(harness('GroupShare'))
  service.next(route, { code: 500, msg: '服务忙' })
  const refused = page.waitForResponse('**/app/chat/share')
  await button(page, 'share').click()
  await (await refused).finished()
  await page.getByRole('img', { name: '下午茶' }).waitFor()

  const download = page.waitForEvent('download')
  await tapFor(button(page, '保存图片'), '已保存到相册')
  expect((await download).suggestedFilename()).toBe('chat-share.png')
  expect(bodiesOf(service, route)).toMatchObject([{ roomId: '1' }, { agentName: '下午茶', trial: false }])
})
