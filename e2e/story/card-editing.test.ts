/*
 * Edits the cards of a stored story in the browser: the usage text, the map's background and
 * places, and the theme. The tests share no state, as openEditor starts an app for each, with
 * story 5001 open. Its save waits for the toast before it reads the stored story, so assertions
 * see the finished save. Replies given to service.next answer coming requests in place of the
 * service's own.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { grantMembership } from '../../service/payment/membership'
import { allStories } from '../../service/story/stories'
import { openApp, tapAt } from '../support'
import { bodiesOf, button, dialog, expectToast, pickFromAlbum, tapFor } from '../support/actions'
import { animationFile, pictureFile } from '../support/pictures'

const map = '<Map>\n<Loc>62,38</Loc>\n<Place>码头</Place>\n</Map>'
const usageField = (page: Page) => page.getByRole('textbox', { name: '卡片用法（可选）' })
const themeField = (page: Page) => page.getByRole('textbox', { name: 'CSS 变量配置（JSON）' })

async function openEditor() {
  const app = await openApp({
    route: '/pages/world/story/editor/index?id=5001',
    context: { permissions: ['clipboard-read', 'clipboard-write'] },
    prepare: page => page.clock.install(),
  })
  // Looks the story up at each call, so the result is current even if a save has put a new object
  // in its place.
  const stored = () => allStories(app.service).find(({ id }) => id === 5001)!
  async function save() {
    await tapFor(button(app.page, '存草稿'), '已存草稿')
    return stored()
  }
  return { ...app, stored, save }
}

test('a map gets an uploaded background and a line of places, and keeps them while a tag is retyped', async () => {
  const { page, service, stored, save } = await openEditor()
  await usageField(page).fill(`写得文艺一点\n${map}`)
  await page.getByText('· 写得文艺一点').waitFor()

  await button(page, '上传图片').click()
  // One byte more than 2 MiB, so the refusal is tested right at the limit.
  await expectToast(page, '图片不能超过 2MB', () =>
    pickFromAlbum(page, animationFile('gif', 2 * 1024 * 1024 + 1)),
  )
  await button(page, '上传图片').click()
  // Must be set before the picture is picked, because the list of assets is asked for after the
  // upload.
  service.next('GET /app/story/{storyId}/assets', { data: [{ ref: 'new', auditStatus: 'queued' }] })
  await pickFromAlbum(page, pictureFile())
  await page
    .getByRole('group', { name: /地图背景/ })
    .getByText('审核中')
    .waitFor()
  // Approves the picture directly in the service. The page learns of it by the reload.
  stored().assets[0].auditStatus = 'approved'
  await page.reload()
  await button(page, '可用').click()
  // One upload for two picked files: the one that was too large was refused before anything was
  // sent.
  expect(bodiesOf(service, 'POST /app/story/upload-cover')).toHaveLength(1)

  // Without its last character the text ends in "</Map", so the tag counts as not closed. The
  // chosen background has to survive this moment, as the last assertion checks.
  await usageField(page).fill(`写得文艺一点\n${map.slice(0, -1)}`)
  await page.getByText('格式错误：标签 Map 缺少 </Map>').waitFor()
  await usageField(page).fill(`写得文艺一点\n${map}`)

  await button(page, /取坐标/).click()
  const surface = button(page, '点一下图上的位置')
  // A tap at a quarter of the width and 0.4 of the height gives "25,40". The plain click below
  // hits the middle and gives "50,50".
  await tapAt(surface, 0.25, 0.4)
  await surface.click()
  await page.getByRole('textbox', { name: '地名' }).first().fill('码头')
  // Goes to another section and back, so the places must outlive the change before they are
  // inserted.
  await button(page, /章 · 节拍/).click()
  await button(page, /头部/).click()
  await tapFor(button(page, '插入卡片用法'), '已插入卡片用法')

  const { content, assets } = await save()
  // The line of places goes between the author's own line and the map. The second place was not
  // named and keeps "地点2".
  expect(content.openingMarkup).toMatch(/^写得文艺一点\n.*码头 25,40／地点2 50,50.*\n\n<Map>/)
  expect(content.regexEntries).toMatchObject([{ replace: { bg: { ref: assets[0].ref, fit: 'cover' } } }])
})

test('a theme comes from a pack, from valid JSON only, and from a wish', async () => {
  const { page, service, save } = await openEditor()
  await button(page, /^主题样式/).click()
  await button(page, /墨与朱/).click()
  expect(await themeField(page).inputValue()).toContain('"--spn-ink": "#221f1c"')

  const typed = '{"--spn-ink":"#000","--spn-pin-fill":"#070"}'
  await themeField(page).fill(typed)
  await page.getByText('已应用 2 项 CSS 变量').waitFor()
  // The field keeps the text as it was typed, without reformatting it.
  expect(await themeField(page).inputValue()).toBe(typed)
  // One bad name refuses the whole text. The pin fill stays at "#070" from the valid text before,
  // not "#111", as the saved theme shows below.
  await themeField(page).fill('{"--spn-pin-fill":"#111","color":"red"}')
  await page.getByText('color 的变量名或取值不受支持').waitFor()

  grantMembership(service, 1)
  // The last of the buttons with this name belongs to the theme, the first to the card usage.
  await button(page, '生成').last().click()
  const sheet = dialog(page, '智能生成主题样式')
  await sheet.getByRole('textbox').fill('雨夜港口')
  await button(sheet, '生成').click()
  await sheet.getByText('今日还可以生成 9 次').waitFor()
  await tapFor(button(sheet, '并入现有'), '已应用到主题样式')

  const { panelTheme } = (await save()).content
  // Merging keeps the typed pin fill, which the generated theme does not set, and replaces the
  // typed ink.
  expect(panelTheme['--spn-pin-fill']).toBe('#070')
  expect(panelTheme['--spn-ink']).toContain('208')
  expect(JSON.parse(await themeField(page).inputValue())).toEqual(panelTheme)
})

test('card usage: a non-member copies the prompt, a member generates until the daily limit', async () => {
  const { page, service } = await openEditor()
  await usageField(page).fill('章末不出卡。\n')
  await button(page, '生成').first().click()
  const sheet = dialog(page, '智能生成卡片用法')
  await sheet.getByText('会员每天可生成 10 次').waitFor()
  // "$&" in a replacement string stands for the matched text, so it would be lost if the wish were
  // put into the prompt by a plain string replace. The spaces around the wish are to be trimmed.
  await sheet.getByRole('textbox').fill(' 线索 $& ')
  await tapFor(button(sheet, '复制提示词'), '提示词已复制')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('我想要：线索 $&\n')

  await button(sheet, '生成').click()
  await button(dialog(page, '「生成」是会员功能'), '去开通').click()
  await page.waitForURL(/member/)
  // The non-member was stopped before a request was sent, so no generation is used up.
  expect(bodiesOf(service, 'POST /app/story/card-usage/generate')).toEqual([])
  grantMembership(service, 1)
  await page.goBack()
  await sheet.getByText('今日还可以生成 10 次').waitFor()
  await button(sheet, '生成').click()

  await button(sheet, '追加到末尾').waitFor()
  // The refusal for the daily limit sets the shown rest to 0, but the result generated before it
  // can still be appended.
  service.next('POST /app/story/card-usage/generate', { code: 55007 })
  await button(sheet, '重新生成').click()
  await button(dialog(page, '今日生成次数已用完'), '确认').click()
  await sheet.getByText('今日还可以生成 0 次').waitFor()
  await button(sheet, '追加到末尾').click()
  // The author's text ended in one line break, and the appended part follows after exactly one
  // blank line. "[^]" matches line breaks too.
  expect(await usageField(page).inputValue()).toMatch(/^章末不出卡。\n\n拿到新线索[^]*<\/Clue>$/)
})
