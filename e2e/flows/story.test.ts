import { expect, test } from 'vitest'
import { finishReview } from '../../service/story/review'
import { allStories } from '../../service/story/stories'
import { readAnswer, sendTurn } from '../story/reader'
import { bodiesOf, button, dialog, openApp, pickFromAlbum, tapFor, topPage, waitForPage } from '../support'
import { pictureFile } from '../support/pictures'

test('a story is written, published, played with a doll and settled', async () => {
  const { page, service, go } = await openApp({
    route: '/pages/world/user/index',
    prepare: page => page.clock.install(),
  })
  const tap = (name: string | RegExp) => button(topPage(page), name).click()
  async function write(texts: Record<string, string>) {
    for (const [name, text] of Object.entries(texts))
      await topPage(page).getByRole('textbox', { name, exact: true }).fill(text)
  }

  await tap('新建剧本')
  await tap('以「快捷剧本」开始写')
  await write({ 标题: '借伞', 一句话: '有人来借伞', 开场散文: '雨下了一夜。' })
  await tap('选择图片')
  await pickFromAlbum(page, pictureFile())
  await page.getByRole('img', { name: /裁剪|编辑/ }).waitFor()
  await tap('确认')
  await page.getByText('必填已写全').waitFor()
  await tap('下一步')
  await tap('添加一章')
  await write({ 标题: '第一夜', 收束点: '雨停了' })
  await tap('编排这一章的节拍')
  await write({ 发生什么: '她来借伞。', '直到 · 结束条件': '伞被拿走' })
  await tap('确认')
  await tap('下一步')
  await write({ 角色名: '借伞的人', 设定: '总是忘记带伞。' })
  await tap('提交发布')
  await button(dialog(page, '现在提交发布？'), '提交发布').click()
  await button(dialog(page, '确认剧本语言'), '确认').click()
  await waitForPage(page, 'pages/world/index/index')
  const [story] = allStories(service)
  finishReview(story)

  await go(`/pages/world/story/detail/index?id=${story.id}`)
  await page.getByRole('group', { name: '借伞的人' }).getByRole('button').click()
  await dialog(page, /谁来演/)
    .getByRole('button', { name: '月见' })
    .click()
  await dialog(page, /谁来演/).waitFor({ state: 'hidden' })
  await tap('开始这段剧情')
  await tap('下拉，续写这段散文')
  await page.getByRole('log').getByText('雨下了一夜。').waitFor()
  for (const turn of ['请进', '伞在门边', '路上小心']) await readAnswer(page, () => sendTurn(page, turn))
  await tap('本章到这里，去结算')
  await page.getByRole('checkbox', { name: '她来借伞。' }).waitFor()
  await tapFor(button(page, /收进记忆/), '这个故事，走完了')
  expect(bodiesOf(service, 'POST /app/story/reader/start').map(Object.values)).toEqual([['2001']])
  const [{ items }] = bodiesOf(service, 'POST /app/story/reader/settle/commit')
  expect(items).toContainEqual(expect.objectContaining({ text: '她来借伞。', checked: true }))
})
