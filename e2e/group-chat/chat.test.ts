/*
 * Plays through a group chat: sending text, pictures and a recording, changing and deleting
 * messages, sharing them as a picture and setting a background. The tests enter the same sample
 * room through `enterRoom`, whose `stored` gives the room as the service holds it, so results can
 * be checked there as well as on the screen. `act` picks an entry from a message's menu. Failures
 * are queued on the service or set on a network route ahead of the step that is to meet them.
 */
import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { roomsOf } from '../../service/group/rooms'
import { grantMembership } from '../../service/payment/membership'
import type { AppOptions } from '../support/app'
import { bodiesOf, button, expectToast, openApp, pickFromAlbum, tapFor, waitForPage } from '../support'

/**
 * The pixel data is 8 × 8 × 4 = 256 bytes, one for each RGBA channel. The size comes back in the
 * answer that a test waits for, 这张照片是 8×8.
 */
const picture = {
  name: 'grey.png',
  mimeType: 'image/png',
  buffer: PNG.sync.write(Object.assign(new PNG({ width: 8, height: 8 }), { data: Buffer.alloc(256, 200) })),
}

/** Enters the sample room, in which the dolls do not talk by themselves. */
async function enterRoom(options: AppOptions = {}) {
  const app = await openApp({ route: '/pages/world/group-rooms/index', ...options })
  // Set before the room is entered, so that no early call slips through. Messages arriving unasked
  // would upset the exact counts in the tests below.
  await app.page.route('**/auto', route => route.abort())
  await button(app.page, /^下午茶/).click()
  await app.page.getByText('下午茶想吃什么？').waitFor()
  // `stored` is a function so that each call looks the room up again and sees later changes.
  return { ...app, stored: () => roomsOf(app.service).rooms[0] }
}

async function act(page: Page, text: string, action: string) {
  // The same words can occur in several messages; the last match in the log is taken.
  await page.getByRole('log').getByText(text).last().click({ button: 'right' })
  await page.getByRole('menuitem', { name: action }).click()
}

test('a text is answered, regenerated and recalled; a picture follows; messages are deleted', async () => {
  const { page, stored } = await enterRoom({
    storage: { chatPrefSendMode: 'text', groupChatAutoPlay: 'off' },
  })
  const lastLine = () => stored().messages.at(-1)!.content
  await page.getByRole('textbox').fill('今天好累')
  await button(page, '发送').click()
  await expect.poll(() => stored().messages).toHaveLength(8)
  // The old answer is kept for comparison, since a regenerated one is recognised by its text being
  // different.
  const first = lastLine()
  await act(page, first, '重新生成')
  await expect.poll(lastLine).not.toBe(first)
  await page.getByRole('log').getByText(lastLine()).last().waitFor()

  // Recalling the text takes its answers along: of eight messages four remain, so the next one
  // sent lands at index 4.
  await act(page, '今天好累', '撤回')
  await button(page, '撤回').click()
  // This puts the recalled text back into the input. The picture is then sent with it, which is
  // why the message at index 4 has both the old content and an `imageUrl`.
  await button(page, '重新编辑').click()
  await expect.poll(() => stored().messages).toHaveLength(4)
  await button(page, '图片').click()
  await pickFromAlbum(page, picture)
  await page.getByText(/这张照片是 8×8/).waitFor()
  expect(stored().messages[4]).toMatchObject({ content: '今天好累', imageUrl: expect.any(String) })

  await act(page, '下午茶想吃什么？', '删除')
  // The message whose menu was used is already chosen, so one more tick makes the 2 on the button.
  await page.getByRole('checkbox', { name: /窗边/ }).click()
  await button(page, '删除(2)').click()
  await tapFor(button(page, '删除'), '已删除')
  expect(stored().messages).toHaveLength(6)
})

test('a recording is answered in the dolls’ voices', async () => {
  const { page, stored } = await enterRoom({ context: { permissions: ['microphone'] } })
  // `mouse.down` acts wherever the pointer is, so it has to be moved over the button first.
  await button(page, '按住 对大家说').hover()
  await page.mouse.down()
  await button(page, '松开 发送').waitFor()
  const started = await page.evaluate(() => Date.now())
  // Keeps the button pressed for more than a second by the page's own clock, so that there is
  // something to send on release.
  await page.waitForFunction(started => Date.now() - started > 1000, started)
  await page.mouse.up()
  await button(page, /^暂停/).waitFor()
  expect(stored().messages.filter(({ audioUrl }) => audioUrl)).toHaveLength(4)
})

test('the chat asks before it closes on a picture that did not reach the service', async () => {
  const { page } = await enterRoom()
  // `times: 1` limits the refusal to a single upload; a later one would reach the service.
  await page.route('**/image', route => route.fulfill({ status: 429 }), { times: 1 })
  await button(page, '图片').click()
  await pickFromAlbum(page, picture)
  await button(page, '重试').waitFor()
  await page.goBack()
  await button(page, '先离开').click()
  await waitForPage(page, 'pages/world/group-rooms/index')
})

test('chosen messages become a card, whose failed link is requested again', async () => {
  const route = 'POST /app/chat/share'
  const { page, service } = await enterRoom()
  await act(page, '窗边', '分享')
  await page.getByRole('checkbox', { name: /想吃什么/ }).click()
  service.next(route, { code: 500, msg: '服务忙' })
  // The wait is set up before the click, as the response could otherwise pass unnoticed. Its end
  // is awaited below, so the card is used only after the link has failed.
  const refused = page.waitForResponse('**/app/chat/share')
  await button(page, '生成长图(2)').click()
  await (await refused).finished()
  await page.getByRole('img', { name: '下午茶' }).waitFor()

  const download = page.waitForEvent('download')
  await tapFor(button(page, '保存图片'), '已保存到相册')
  expect((await download).suggestedFilename()).toBe('chat-share.png')
  // Matching an array also checks its length, so there were exactly two calls: the refused one and
  // the repeated one.
  expect(bodiesOf(service, route)).toMatchObject([
    { roomId: '4001', messages: [{ role: 'me' }, { role: 'assistant' }] },
    { agentName: '下午茶', trial: false },
  ])
})

test('twenty long messages are shared as a smaller picture, and the link is copied', async () => {
  const { page, service } = await enterRoom({
    phone: 'android',
    context: { permissions: ['clipboard-read', 'clipboard-write'] },
    // Adds twenty copies of the second message, each 280 characters long, with the distinct ids -1
    // to -20.
    async prepare(_, service) {
      const { messages } = roomsOf(service).rooms[0]
      const long = { ...messages[1], content: '长'.repeat(280) }
      messages.push(...Array.from({ length: 20 }, (_, index) => ({ ...long, id: -1 - index })))
    },
  })
  await act(page, '长长', '分享')
  const unchosen = page.getByRole('checkbox', { checked: false })
  // One message is already chosen through its menu, so 19 clicks make 20 and the next one hits the
  // limit. A ticked box drops out of `unchosen`, so `last()` moves on to another each time.
  for (let count = 1; count < 20; count++) await unchosen.last().dispatchEvent('click')
  await tapFor(unchosen.last(), '最多选择 20 条')
  await button(page, '生成长图(20)').click()

  // The answers are used up in the order of the taps: 微博 gets `missing`, 朋友圈 gets `send`.
  for (const answer of ['missing', 'send']) service.phone.next('share.send', answer)
  await tapFor(button(page, '微博'), '未安装该应用')
  await tapFor(button(page, '朋友圈'), '已分享')
  expect(service.phone.prompts.map(({ details }) => details)).toMatchObject([
    { app: 'Weibo' },
    { scene: 'WXSceneTimeline', picture: expect.stringMatching(/^image\/png [67]\d\d × 16384$/) },
  ])

  await tapFor(button(page, '复制链接'), '链接已复制')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^http.*shares/)
  // One request has served the picture and the copied link; the link is not made anew for each way
  // of sharing.
  expect(bodiesOf(service, 'POST /app/chat/share')).toHaveLength(1)
})

test('a background leads a non-member to the membership', async () => {
  const { page } = await enterRoom()
  await button(page, /设置$/).click()
  await button(page, /背景是 Plus 功能$/).click()
  await button(page, '去开通').click()
  await waitForPage(page, 'pages/member/index')
})

test('a member sets a background, which stays when replacing or clearing it fails', async () => {
  const { page, service, stored } = await enterRoom({
    // The membership has to exist before the page opens, or the room would be entered as a
    // non-member.
    prepare: async (_, service) => grantMembership(service, 1),
  })
  await button(page, /设置$/).click()
  await button(page, /^设置背景/).click()
  await expectToast(page, '背景设置成功', () => pickFromAlbum(page, picture))
  expect(stored().chatBackgroundUrl).not.toBe('')

  service.next('POST /user/image', { data: '' })
  await button(page, /^更换背景 Plus/).click()
  await button(page, '更换背景').click()
  await expectToast(page, '背景上传失败', () => pickFromAlbum(page, picture))

  service.next('PUT /app/group-chat/rooms/{roomId}/chat-background', { code: 500, msg: '服务忙' })
  await button(page, /^更换背景 Plus/).click()
  await button(page, '清空背景').click()
  await tapFor(button(page, '确认'), '服务忙')
  // Comes after both failures, to show that the background can still be adjusted.
  await page.getByRole('slider', { name: '透明度' }).fill('80')
  await page.getByText('透明度 80%').waitFor()
})
