/*
 * Draws a story's cover from its title and summary in the editor, uploads it and checks the
 * picture that the page then shows. The second test takes the worker away and expects the painting
 * to go on in the page.
 */
import { expect, test } from 'vitest'
import { openApp } from '../support'
import { button, dialog, requestsTo, tapFor, topPage } from '../support/actions'

const upload = 'POST /app/story/upload-cover'

test('an author draws a cover and uses it, after a failed upload', async () => {
  const { page, service } = await openApp({ route: '/pages/world/story/editor/index?engine=chapter-beat' })
  const sheet = dialog(page, '生成剧本图文')
  const use = button(sheet, '生成并使用')
  await button(page, '生成图片').click()
  await sheet.getByRole('img', { name: '信笺长文' }).waitFor()
  // Title and summary are still blank, so nothing may be uploaded yet. The count of two requests
  // below confirms it.
  await tapFor(use, '请先填写标题和一句话')
  await button(sheet, '取消').click()

  await topPage(page).getByRole('textbox', { name: '标题' }).fill('雨夜')
  await topPage(page).getByRole('textbox', { name: '一句话' }).fill('最后一位客人')
  await button(page, '生成图片').click()
  await button(sheet, '玫瑰情书').click()
  await sheet.getByRole('img', { name: '玫瑰情书' }).waitFor()
  // Thirty previews have to be painted, hence the longer timeout.
  await expect.poll(() => sheet.getByRole('button').locator('img').count(), { timeout: 30_000 }).toBe(30)

  // After the refused upload the sheet stays open, so the same button can try again.
  service.next(upload, { code: 500, msg: '服务忙' })
  await tapFor(use, '服务忙')
  await tapFor(use, '背景图已生成')
  await sheet.waitFor({ state: 'hidden' })
  expect(requestsTo(service, upload)).toHaveLength(2)
  const cover = button(page, '背景相片').locator('img')
  // Natural sizes are those of the file, not of its place on the page. They are 0 until the
  // picture has loaded, hence the poll.
  const size = () => cover.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])
  await expect.poll(size).toEqual([1525, 2440])
})

test('the page paints the cover itself when the worker does not load', async () => {
  const { page } = await openApp({ route: '/pages/world/story/editor/index?id=5001' })
  await page.context().route('**/paint-worker*', route => route.abort())
  await button(page, '生成图片').click()
  await page.getByRole('img', { name: '信笺长文' }).waitFor()
})
