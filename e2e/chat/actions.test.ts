import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { chatsOf } from '../../service/chat/history'
import { say, start, stop } from '../../service/chat/chat'
import { bubbles, conversation, openChat, press, write } from './support'
import { waitForTransient } from '../support'

const act = (page: Page, name: string) => page.getByRole('menuitem', { name }).click()

test('a long press highlights the bubble in place and keeps its menu on screen', async () => {
  const { page } = await openChat([
    conversation([
      '嗯',
      { content: '给你看', chatDataType: 3, image: 'photos/cake.svg' },
      '很长的故事。'.repeat(200),
      '好',
      { content: '听我说', audioId: 'a' },
    ]),
  ])
  const menu = page.getByRole('menu')
  const rows = page.locator('.row .bubble')
  await expect.poll(() => rows.count()).toBe(5)
  for (const bubble of await rows.all()) {
    await bubble.scrollIntoViewIfNeeded()
    const place = (await bubble.boundingBox())!
    await press(page, bubble)
    await expect
      .poll(async () => {
        const copy = (await page.locator('.lifted > *').boundingBox())!
        return Math.max(
          ...(['x', 'y', 'width', 'height'] as const).map(side => Math.abs(copy[side] - place[side])),
        )
      })
      .toBeLessThan(1.5)
    const { x, y, width, height } = (await menu.boundingBox())!
    expect([x >= 12, y >= 12, x + width <= 378, y + height <= 832]).toEqual([true, true, true, true])
    await act(page, '取消')
    await menu.waitFor({ state: 'detached' })
  }

  // The release of a long press is not a tap.
  const play = page.locator('.row .play')
  await press(page, play)
  expect(await page.locator('.equaliser').count()).toBe(0)
  await act(page, '取消')
  await menu.waitFor({ state: 'detached' })
  const playing = waitForTransient(page, '.row .equaliser')
  await play.tap()
  await playing
})

test('among identical messages, the selected one is deleted', async () => {
  const { page, service } = await openChat()
  for (const text of ['一', '二', '三']) {
    service.chat.next('text', start, ...say(text), stop)
    await write(page, '嗯')
    await page.getByText(text, { exact: true }).waitFor()
  }
  const kept = () =>
    chatsOf(service)
      .sessions[0].rows.map(({ content }) => content)
      .join('')
  await expect.poll(kept).toBe('嗯一嗯二嗯三')
  await press(page, page.locator('.me .bubble').last())
  await act(page, '删除')
  await page.locator('.row', { hasText: '二' }).click()
  service.next('POST /app/chat/history/delete', { code: 500 })
  const remove = async () => {
    await page.getByRole('button', { name: '删除(2)' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  }
  await remove()
  await page.getByText('删除失败，已恢复消息').waitFor()
  expect((await bubbles(page)).join('')).toBe('嗯一嗯二嗯三')

  await press(page, page.locator('.me .bubble').last())
  await act(page, '删除')
  await page.locator('.row', { hasText: '二' }).click()
  await remove()
  await expect.poll(kept).toBe('嗯一嗯三')
  expect((await bubbles(page)).join('')).toBe('嗯一嗯三')
  await page.reload()
  await expect.poll(async () => (await bubbles(page)).join('')).toBe('嗯一嗯三')
})

test('a reply is regenerated, and its first version can be restored', async () => {
  const { page } = await openChat([conversation(['你好呀。', '今天下雪了', '快进屋。'])])
  await page.getByRole('button', { name: '重新生成' }).click()
  await expect.poll(async () => (await bubbles(page))[2]).not.toMatch('快进屋。')
  await page.getByRole('button', { name: '重新生成' }).waitFor()
  await press(page, page.locator('.row .bubble').last())
  await act(page, '历史')
  await page.getByRole('button', { name: '快进屋。' }).click()
  await page.getByText('已替换为该版本').waitFor()
  const said = ['你好呀。', '今天下雪了', '快进屋。']
  expect(await bubbles(page)).toEqual(said)
  await page.reload()
  await expect.poll(() => bubbles(page)).toEqual(said)
})

test('a part of a message is selected and quoted in the next one', async () => {
  const { page, service } = await openChat([conversation(['外面在下雪，手套戴了吗？'])])
  await press(page, page.locator('.row .bubble'))
  // The words are selected while the sheet is still sliding in.
  await page.addStyleTag({
    content:
      '.modal-sheet .panel { transition-duration: 2s !important; transition-timing-function: linear !important } .modal-sheet { transition-duration: 2s !important }',
  })
  await act(page, '选取文字')
  await page.getByRole('menu').waitFor({ state: 'detached' })
  const text = page.getByRole('dialog', { name: '选取文字' }).locator('.text')
  await text.evaluate(element =>
    getSelection()!.setBaseAndExtent(element.firstChild!, 6, element.firstChild!, 8),
  )
  const quote = page.getByRole('toolbar').getByRole('button', { name: '引用' })
  await quote.click({ trial: true })
  expect((await quote.boundingBox())!.y).toBeLessThan((await text.boundingBox())!.y)
  await quote.click()
  await text.waitFor({ state: 'detached' })
  expect(await page.locator('textarea').evaluate(field => field === document.activeElement)).toBe(true)
  await write(page, '找不到了')
  await expect.poll(() => service.chat.received.at(-1)?.text).toBe('「引用：手套」\n找不到了')
  expect(await page.locator('.row blockquote').textContent()).toBe('手套')
})
