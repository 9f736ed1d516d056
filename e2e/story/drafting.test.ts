/*
 * Follows the ways to a new story before the editor: choosing an engine, importing a text and
 * having one composed. A result leads to the editor, where titleInEditor first waits for the page
 * and then reads the title, so it also proves the arrival. A result that the author did not open
 * waits in localStorage and is offered on the compose page. Most tests steer the service with
 * prepared replies or held requests, and check what was sent through bodiesOf.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { allowanceOf } from '../../service/chat/allowance'
import { grantMembership } from '../../service/payment/membership'
import { allStories } from '../../service/story/stories'
import { openApp } from '../support'
import { bodiesOf, button, dialog, holdRequests, tapFor, topPage, waitForPage } from '../support/actions'
import { signInByEmail } from '../support/captcha'

const routeOf = (name: string) => `pages/world/story/${name}/index`
const titleInEditor = async (page: Page) => {
  await waitForPage(page, routeOf('editor'))
  return topPage(page).getByRole('textbox', { name: '标题' }).inputValue()
}

async function openCompose(prepare?: (page: Page, service: LocalService) => Promise<unknown>) {
  const app = await openApp({
    route: `/${routeOf('compose')}?engine=chapter-beat`,
    async prepare(page, service) {
      grantMembership(service, 1)
      await prepare?.(page, service)
    },
  })
  // The spaces around the title are deliberate: the composed story must come out as "雪夜".
  await app.page.getByLabel('故事标题').fill(' 雪夜 ')
  await app.page.getByLabel('故事开头').fill('上元夜，有人来借灯。')
  return app
}

test('an author picks an engine, copies its prompt and imports the answer', async () => {
  const { page } = await openApp({
    route: `/${routeOf('new')}`,
    context: { permissions: ['clipboard-read', 'clipboard-write'] },
  })
  await page.getByText('第 1 步 / 共 4 步').waitFor()
  // The steps depend on the engine, so choosing this one changes the total from 4 to 3 at once.
  await page.getByRole('radio', { name: /乙女向/ }).click()
  await page.getByText('第 1 步 / 共 3 步').waitFor()

  await button(page, '快速生成').click()
  await button(page, /立即生成/).click()
  await button(dialog(page, '这是会员功能'), '取消').click()
  await button(page, '快速生成').click()
  await button(page, '模板导入').click()

  await page.getByRole('textbox').fill('你好')
  // Aborts one request only. The same text therefore first meets a broken connection and then, on
  // the second tap, the answer that no story was recognised.
  await page.route('**/import-markdown', route => route.abort(), { times: 1 })
  await tapFor(button(page, '导入并填写'), '网络连接失败')
  await tapFor(button(page, '导入并填写'), '这段内容没认出剧本')
  await tapFor(button(page, '复制提示词'), '「乙女向」的提示词已复制')
  // Pastes the copied prompt itself as if it were an answer, which shows that the clipboard holds
  // it and that a text of this form can be imported.
  await button(page, '从剪贴板粘贴').click()
  await expect.poll(() => page.getByRole('textbox').inputValue()).toContain('（在这里写下题材')
  await tapFor(button(page, '导入并填写'), '已填入，背景相片要自己传')
  expect(await titleInEditor(page)).toBe('大雾停飞')
  // This engine has no chapters, so the editor must not offer that section.
  expect(await button(page, /章 · 节拍/).count()).toBe(0)
})

test.each([
  ['a single engine', { code: 0, data: [{ code: 'otome', name: '乙女向' }] }],
  ['a failed list', { code: 500, msg: '服务忙' }],
])('with %s the editor takes the place of the choice', async (_, reply) => {
  const { page } = await openApp({
    route: `/${routeOf('new')}`,
    prepare: (_, service) => Promise.resolve(service.next('GET /app/story/engines', reply)),
  })
  await waitForPage(page, routeOf('editor'))
  // The choice is gone from the document, not just covered, so going back from the editor does not
  // lead to it again.
  expect(await page.locator(`[data-route="${routeOf('new')}"]`).count()).toBe(0)
})

test('a text that is imported twice gives two stories', async () => {
  const { page, service, go } = await openApp({ route: '/' })
  const { content } = allStories(service).find(({ id }) => id === 5001)!
  // The first round keeps the title of the stored story, so an equal title must not make the
  // import overwrite it.
  for (const title of [content.title, '第二版']) {
    await go(`/${routeOf('import')}?engine=chapter-beat`)
    await waitForPage(page, routeOf('import'))
    service.next('POST /app/story/import-markdown', { data: { content } })
    await topPage(page).getByRole('textbox').fill('剧本')
    await button(topPage(page), '导入并填写').click()
    await titleInEditor(page)
    await topPage(page).getByRole('textbox', { name: '标题' }).fill(title)
    await button(topPage(page), '存草稿').click()
    await tapFor(button(dialog(page, '确认剧本语言'), '确认'), '已存草稿')
  }
  // Neither save names an id, which is how the service is asked for a new story.
  expect(bodiesOf(service, 'POST /app/story/save').map(body => body.id)).toEqual([undefined, undefined])
})

test('a second story imported on the same page leaves the first one waiting, a corrected one replaces it', async () => {
  const { page, service, go } = await openApp({ route: `/${routeOf('import')}?engine=chapter-beat` })
  const { content } = allStories(service).find(({ id }) => id === 5001)!
  // The issue makes the page ask whether to go on to the editor or stay, and the loop below needs
  // that choice.
  const issues = [{ level: 'warn', message: '还没有角色' }]
  // The third import has the same title as the second and stands for its corrected version, so two
  // offers remain, not three.
  for (const title of ['雪夜', '雨夜', '雨夜']) {
    service.next('POST /app/story/import-markdown', { data: { content: { ...content, title }, issues } })
    await page.getByRole('textbox').fill(title)
    await button(page, '导入并填写').click()
    await button(page, '先留在这页看').click()
  }
  await go(`/${routeOf('compose')}?engine=chapter-beat`)
  await waitForPage(page, routeOf('compose'))
  expect(await button(page, /「雨夜」还没保存/).count()).toBe(1)
  expect(await button(page, /「雪夜」还没保存/).count()).toBe(1)
})

test('a story that is too long is kept as it is, or cut for a member in a second pass', async () => {
  const { page, service } = await openApp({ route: `/${routeOf('import')}?engine=cocreate` })
  // 10001 characters exceed the 2000 of a non-member and also the 10000 of a member, so both
  // passes meet the question.
  await page.getByRole('textbox').fill(`# 长夜\n## 开场\n${'雪'.repeat(10_001)}`)
  await button(page, '导入并填写').click()
  await dialog(page, '有几栏超出字数').getByText('开场散文：10001 字，上限 2000 字').waitFor()
  await button(page, '先导入，我自己删').click()
  await button(page, '先留在这页看').click()
  await page.getByRole('heading', { name: '导入后还需要改的地方' }).waitFor()

  grantMembership(service, 1)
  await button(page, '导入并填写').click()
  await button(page, '截断超出部分').click()
  await tapFor(button(page, '知道了，进编辑器'), '已填入，超出的部分被截断了')
  // The import as a member is first sent without cutting, too. Choosing to cut sends the text a
  // third time, now with truncate set.
  expect(bodiesOf(service, 'POST /app/story/import-markdown')).toMatchObject(
    [false, false, true].map(truncate => ({ truncate })),
  )
})

test.each([
  ['import', { Markdown: '# 雪夜\n## 开场\n有人来借灯。' }, '导入并填写'],
  ['compose', { 故事标题: '雪夜', 故事开头: '有人来借灯。' }, '开始生成'],
])('a visitor of the %s page is offered the login, and returns to the text', async (name, texts, action) => {
  const { page, service } = await openApp({ route: `/${routeOf(name)}?engine=cocreate`, signedIn: false })
  // The keys are the labels of the fields, so one test body can fill and compare both pages.
  for (const [label, text] of Object.entries(texts)) await page.getByLabel(label).fill(text)
  await button(page, action).click()
  await button(page.getByRole('dialog'), '登录').click()
  await signInByEmail(page, service, service.user.email)
  // The login must lead back to the page it was started from, with the typed texts still in place.
  await waitForPage(page, routeOf(name))
  for (const [label, text] of Object.entries(texts))
    expect(await page.getByLabel(label).inputValue()).toBe(text)
})

test('composing retries after the tile sheet, and reaches the editor although the storage is full', async () => {
  const { page, service } = await openCompose()
  // Infinity uses up the allowance whatever its size, so the first request is refused and the page
  // asks whether to pay with tiles.
  allowanceOf(service).used = Infinity
  await page.evaluate(() => {
    // Every later write to the storage now throws, as it does when the quota is reached. The story
    // has to reach the editor without being stored on the way.
    Storage.prototype.setItem = () => {
      throw new Error('full')
    }
  })
  await button(page, '开始生成').click()
  await button(page, '开启瓦片消耗').click()
  expect(await titleInEditor(page)).toBe('雪夜')
  // The refused request and its repetition after the consent, which the page sends without another
  // tap on the start button.
  expect(bodiesOf(service, 'POST /app/story/compose')).toHaveLength(2)
})

test('a refused composition says why, and a non-member can switch to the import', async () => {
  const { page, service } = await openCompose()
  await page.getByText('今日剩 3 次').waitFor()
  service.next('POST /app/story/compose', { code: '55007' }) // a code may come as text
  await button(page, '开始生成').click()
  await button(dialog(page, '今日次数用完了'), '确认').click()
  await page.getByText('今日剩 0 次').waitFor()

  // The account is a member since openCompose, so the prepared reply plays the part of a refusal
  // for non-members.
  service.next('POST /app/story/compose', { code: 55006 })
  await button(page, '开始生成').click()
  await button(page, '去模板导入').click()
  await waitForPage(page, routeOf('import'))
  await page.goBack()
  await waitForPage(page, routeOf('compose'))
  // Going back from the import must find the typed opening still there.
  expect(await page.getByLabel('故事开头').inputValue()).toBe('上元夜，有人来借灯。')
})

test('compositions that finish after leaving open nothing, and wait side by side for the next visit', async () => {
  const { page, go } = await openCompose()
  for (const title of ['雪夜', '雨夜']) {
    await page.getByLabel('故事标题').fill(title)
    await page.getByLabel('故事开头').fill('有人来借灯。')
    // Holding the request fixes the order: the author has left the page before the composed story
    // arrives.
    const release = await holdRequests(page, '**/story/compose', 1)
    await button(page, '开始生成').click()
    await button(topPage(page), '返回').click()
    await waitForPage(page, 'pages/home/index/index')
    release()
    // The stored text is the sign that the reply was handled. Checking the address earlier would
    // prove nothing.
    await page.waitForFunction(text => localStorage.getItem('story:unsaved')?.includes(text), title)
    expect(page.url()).not.toContain('story')
    await go(`/${routeOf('editor')}?engine=otome`)
    expect(await titleInEditor(page)).toBe('') // only the compose page offers them
    await page.goBack()
    // From here on the compose page is open with another engine, so the second story is composed
    // with otome.
    await go(`/${routeOf('compose')}?engine=otome`)
    await waitForPage(page, routeOf('compose'))
  }
  await button(page, /「雨夜」还没保存/).waitFor()
  // Opens the older of the two, which shows that the newer one has not replaced it.
  await button(page, /「雪夜」还没保存/).click()
  expect(await titleInEditor(page)).toBe('雪夜')
  // This story was composed with chapter-beat and keeps its chapters, although the page it is
  // opened from names otome.
  await button(page, /章 · 节拍/).waitFor()
})

test('without a login the choice of an engine is not skipped', async () => {
  const { page, service } = await openApp({ route: `/${routeOf('new')}`, signedIn: false })
  // Without a login the engines may not be listed yet. That must not count as a failed list, which
  // would lead straight on to the editor.
  await button(topPage(page), '登录').click()
  await signInByEmail(page, service, service.user.email)
  await page.getByRole('radio', { name: /乙女向/ }).waitFor()
})
