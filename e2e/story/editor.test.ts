/*
 * Plays an author's work in the story editor: writing, submitting, leaving, coming back, and
 * meeting refusals, lost replies and changes from elsewhere. A prepare function changes the stored
 * stories before the page loads them, and prepared or held replies fix the order of events. The
 * tests then compare what the page shows with what the service stored. leave only confirms the way
 * out. The save it causes may still be running, so a test has to wait for the outcome itself.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { grantMembership } from '../../service/payment/membership'
import { allStories } from '../../service/story/stories'
import { openApp } from '../support'
import {
  bodiesOf,
  button,
  dialog,
  holdRequests,
  pickFromAlbum,
  swipeFrom,
  tapFor,
  topPage,
  waitForPage,
} from '../support/actions'
import { signInByEmail } from '../support/captcha'
import { pictureFile } from '../support/pictures'

const route = 'pages/world/story/editor/index'
const home = 'pages/home/index/index'
const save = 'POST /app/story/save'

/**
 * Looks in the top page because covered pages stay in the document, and needs the exact name so
 * that longer labels with the same words do not match.
 */
const field = (page: Page, name: string) => topPage(page).getByRole('textbox', { name, exact: true })
/**
 * Fetches the story at each call, since a save may replace the object. The id has to exist.
 */
const storyOf = (service: LocalService, id: number) => allStories(service).find(story => story.id === id)!
const answer = (page: Page, question: string, choice: string) =>
  button(dialog(page, question), choice).click()

async function openEditor(query: string, prepare?: (page: Page, service: LocalService) => Promise<unknown>) {
  return openApp({ route: `/${route}?${query}`, prepare })
}

async function leave(page: Page) {
  await button(topPage(page), '返回').click()
  await answer(page, '退出编辑', '退出')
}

test('an author writes a story from a blank page and submits it', async () => {
  const { page, service } = await openEditor('engine=chapter-beat')
  await field(page, '标题').fill('雨夜')
  // A blank page shows no complaints while the author is still writing. They come with the attempt
  // to go on.
  expect(await page.getByRole('alert').count()).toBe(0)
  await button(page, '下一步').click()
  await page.getByText('一句话还没写').waitFor()
  await button(page, '先跳过').click()

  await button(page, '添加一章').click()
  await field(page, '标题').fill('第一夜')
  await field(page, '收束点').fill('雨停了')
  await button(page, '编排这一章的节拍').click()
  const beats = dialog(page, '第 1 章 · 节拍')
  await field(page, '发生什么').fill('她来借伞')
  // The beat is refused until it says when it ends, and the dialog stays open for the correction.
  await tapFor(button(beats, '确认'), '第 1 拍：还没写结束条件')
  await field(page, '直到 · 结束条件').fill('伞被拿走')
  // The switch turns the beat into a fork, which brings up the fields for the options.
  await beats.getByRole('switch').click()
  await field(page, '选项1').fill('借')
  await field(page, '选项2').fill('不借')
  await button(beats, '确认').click()
  // This second chapter stays blank and must not be stored: toMatchObject compares the length of
  // arrays, and the expected list has one chapter.
  await button(page, '添加一章').click()

  await button(page, '检查与发布').click()
  await tapFor(button(page, '提交发布'), '还有内容需要处理')
  await field(page, '一句话').fill('有人来借伞')
  await button(page, '全屏').first().click()
  const opening = dialog(page, '开场散文')
  const text = opening.getByRole('textbox')
  // Sixty lines make the field scroll. It is then put back to the top, so a position beyond 500
  // can only come from showing the inserted block.
  await text.fill('雨下了一夜。\n'.repeat(60))
  await text.evaluate(area => (area.scrollTop = 0))
  await button(opening, '插入模块').click()
  // Waits until the modules are listed. Otherwise the count of 0 for the map below could just mean
  // that the list is not open yet.
  await button(page, '线索卡').waitFor()
  expect(await button(page, '地图').count()).toBe(0)
  await button(page, '线索卡').click()
  await expect.poll(() => text.evaluate(area => area.scrollTop)).toBeGreaterThan(500) // shows the new block
  await button(opening, '确认').click()
  await button(page, '选择图片').click()
  await pickFromAlbum(page, pictureFile())
  await page.getByRole('img', { name: /裁剪|编辑/ }).waitFor()
  await button(topPage(page), '确认').click()
  await page.getByText('必填已写全').waitFor()

  await button(page, '检查与发布').click()
  await button(page, '点这里做一次校验').click()
  // A story without roles gets a remark here, but it can still be submitted.
  await page.getByText('还没有角色').waitFor()
  await button(page, '提交发布').click()
  await answer(page, '现在提交发布？', '提交发布')
  await answer(page, '确认剧本语言', '确认')
  await waitForPage(page, 'pages/world/index/index')
  // The new story stands first in the service's list.
  expect(allStories(service)[0]).toMatchObject({
    status: 'pending',
    content: {
      opening: expect.stringMatching(/雨下了一夜。\n\n</),
      cover: expect.stringMatching(/^story\//),
      chapters: [{ title: '第一夜', beats: [{ fork: true, options: [{ text: '借' }, { text: '不借' }] }] }],
    },
  })
})

test('a tap on "save draft" just after the submission leaves the story under review', async () => {
  const { page, service } = await openEditor('id=5001')
  await button(page, '检查与发布').click()
  await button(page, '提交发布').click()
  // From inside the page, because the editor closes in a moment.
  await button(page, '存草稿').evaluate((saveDraft: HTMLElement) =>
    new MutationObserver((_, observer) => {
      // Acts on the toast of the submission and then stops observing, so the click happens once.
      // The timeout puts it after the code that is showing the toast.
      if (!document.querySelector('.app-toast')?.textContent?.includes('已提交审核')) return
      observer.disconnect()
      setTimeout(() => saveDraft.click())
    }).observe(document.body, { childList: true, subtree: true }),
  )
  // The observer must be in place before this answer, because the answer starts the submission it
  // waits for.
  await answer(page, '现在提交发布？', '提交发布')
  await waitForPage(page, 'pages/world/index/index')
  // A draft saved at that moment would take the story out of the review again.
  expect(storyOf(service, 5001).status).toBe('pending')
})

test('a story with a reader’s role has two steps and needs that role; back goes through layers and steps', async () => {
  const { page } = await openEditor('id=5001', async (_, service) => {
    // Turns the stored story into one of the other engine, without chapters, before the editor
    // loads it.
    Object.assign(storyOf(service, 5001), { engine: 'otome' })
    storyOf(service, 5001).content.chapters = []
  })
  await page.getByRole('heading', { name: '故事的起点' }).waitFor()
  await tapFor(button(page, /语言/), '语言不可修改')
  await tapFor(button(page, '试跑'), '还有内容需要处理')
  // This engine needs one role marked as the reader's, so the trial run is held back until it is
  // set.
  await page.getByText('乙女向要标出一个').waitFor()
  await button(page, '＋ 设一个').click()
  await page.getByText('必填已写全').waitFor()

  // The swipe goes back one step, to the one that holds this text. The goBack below closes only
  // the full-screen dialog, since the title can be clicked right after it.
  await swipeFrom(page, 8, 400, 120)
  await button(page, '全屏').first().click()
  await dialog(page, '故事的起点').waitFor()
  await page.goBack()
  await field(page, '标题').click()
  await button(page, '试跑').click()
  await waitForPage(page, 'pages/world/story/play/index')
})

test('refused texts are found past blank items, and their marks go as they are mended', async () => {
  const { page, service } = await openEditor('id=5001', async (_, service) => {
    const { content } = storyOf(service, 5001)
    content.chapters[0].beats[0].what = '他们去了赌场'
    // The blank chapter in front moves the refused beat to chapter 2. The mark must follow it
    // there, even if blank chapters are not counted among the texts that were checked.
    content.chapters.unshift({ title: '', interval: '', closing: '', sediment: '', avoid: [], beats: [] })
  })
  // A second refused text, in another section. After the beat is mended, one mark must be left.
  await field(page, '标题').fill('走私')
  await leave(page)
  const sheet = dialog(page, '这几段没过审')
  await button(sheet, '放弃并退出').waitFor()
  await button(sheet, /第2章 · 第1拍 · 发生什么/).click()
  const beats = dialog(page, '第 2 章 · 节拍')
  await beats.getByText('没过审，命中：赌场').waitFor()
  await field(page, '发生什么').first().fill('他们去了剧场')
  await button(beats, '确认').click()
  await page.getByText('1 处没过审').waitFor()
  await button(page, '头部').click()
  await field(page, '标题').fill('散场')
  await tapFor(button(page, '存草稿'), '已存草稿')
  // With both texts mended the save goes through under the new title.
  expect(storyOf(service, 5001).title).toBe('散场')
})

test('a story that failed to load cannot be saved, and one under review stays so when left unchanged', async () => {
  const { page, service } = await openEditor('id=5002', async (_, service) => {
    // Two replies wait in order. The first is an error with a message. The second succeeds but has
    // no content, so it must count as failed too. The retry after it reaches the real story.
    service.next('GET /app/story/{storyId}', { code: 500, msg: '服务忙' })
    service.next('GET /app/story/{storyId}', { data: { id: 5002, status: 'pending' } })
  })
  for (const reason of ['服务忙', '加载失败']) {
    await page.getByText(reason).waitFor()
    // Without the loaded text, saving would replace the stored story with a blank one, so the
    // buttons are missing.
    expect(await button(page, /存草稿|试跑|模板/).count()).toBe(0)
    await button(page, '重试').click()
  }
  await page.getByText('审核中').waitFor()
  await leave(page)
  await waitForPage(page, home)
  // Leaving without a change sends no save, which keeps the story in review.
  expect(bodiesOf(service, save)).toEqual([])
})

test('a story that is opened while its last save still runs shows the new text; others do not wait', async () => {
  const { page, service, go } = await openEditor('id=5001')
  await field(page, '标题').fill('第二稿')
  // Keeps the save running while the editor is left, until release is called.
  const release = await holdRequests(page, '**/story/save')
  await leave(page)
  await waitForPage(page, home)
  await go(`/${route}?id=5002`)
  // This story opens while the save of the other one is still held.
  expect(await field(page, '标题').inputValue()).toBe('营业至周日')
  await page.goBack()
  await answer(page, '退出编辑', '退出')
  await waitForPage(page, home)
  await go(`/${route}?id=5001`)
  // The page is already there, but it must not show the old text. The title can be read only after
  // the save is released.
  await waitForPage(page, route)
  release()
  expect(await field(page, '标题').inputValue()).toBe('第二稿')
  await button(topPage(page), '返回').click()
  await answer(page, '退出编辑', '退出')
  await waitForPage(page, home)
  // The second way out changed nothing, so one save remains in total.
  expect(bodiesOf(service, save)).toHaveLength(1)
})

test('what the service refuses or does not get on leaving is kept, and only the button discards it', async () => {
  const { page, service, go } = await openEditor('id=5001')
  const title = () => field(page, '标题').inputValue()
  await field(page, '标题').fill('写了很久')
  const release = await holdRequests(page, '**/story/save')
  // Answers the save that is being held, so the refusal comes when the editor is already closed.
  service.next(save, { code: 500, msg: '服务忙' })
  await leave(page)
  await waitForPage(page, home)
  release()
  await dialog(page, '这一稿没能保存').getByText('「写了很久」还有没保存的内容').waitFor()
  await answer(page, '这一稿没能保存', '接着写')
  await waitForPage(page, route)
  expect(await title()).toBe('写了很久')

  // This time the request does not reach the service at all. The text must be kept just as after a
  // refusal.
  await page.route('**/story/save', call => call.abort(), { times: 1 })
  await leave(page)
  await waitForPage(page, home)
  await answer(page, '这一稿没能保存', '稍后再说')
  // Opening the story again brings the kept text back without another question, as the stored
  // version has not changed since.
  await go(`/${route}?id=5001`)
  await expect.poll(title).toBe('写了很久')

  service.next(save, { code: 500, msg: '服务忙' })
  await leave(page)
  // A click near the corner hits the surroundings of the question, not a button. It closes the
  // question but must not discard the text.
  await dialog(page, '这一稿没能保存').click({ position: { x: 5, y: 5 } })
  await dialog(page, '这一稿没能保存').waitFor({ state: 'hidden' })
  expect(await title()).toBe('写了很久')
  service.next(save, { code: 500, msg: '服务忙' })
  await leave(page)
  await answer(page, '这一稿没能保存', '放弃并退出')
  await waitForPage(page, home)
  await go(`/${route}?id=5001`)
  // After discarding, the title from the service is back: none of the saves in between has
  // succeeded.
  await expect.poll(title).toBe('红星影院的午夜场')
})

test('a new story whose first save got no reply is offered by any new editor, and stored once', async () => {
  // The installed clock lets the test move the page's timers on below.
  const { page, service, go } = await openEditor('engine=otome', page => page.clock.install())
  await field(page, '标题').fill('借伞')
  // The service stores the story but its reply is lost, so the page cannot know whether the save
  // worked.
  service.next(save, { lose: true })
  // The list of the author's own stories is cut off as well, so the page cannot find out there
  // either.
  await page.route('**/story/mine*', call => call.abort())
  await leave(page)
  await answer(page, '确认剧本语言', '确认')
  await expect.poll(() => bodiesOf(service, save)).toHaveLength(1)
  // Runs the page's timers for ten seconds without really waiting, after which the page gives up
  // and asks.
  await page.clock.runFor(10_000)
  await answer(page, '这一稿没能保存', '稍后再说')
  await dialog(page, '这一稿没能保存').waitFor({ state: 'detached' })
  await page.unrouteAll()

  await go(`/${route}?engine=chapter-beat`)
  // Putting the offer off leaves the new editor blank and keeps the text, so the next editor
  // offers it again.
  await button(page, '稍后再说').click()
  expect(await field(page, '标题').inputValue()).toBe('')
  await page.goBack()
  await waitForPage(page, home)
  await go(`/${route}?engine=chapter-beat`)
  await button(page, '接着写').click()
  await field(page, '标题').fill('还伞')
  await page.reload()
  // The list fails once more, so the page cannot tell whether a second save would make a
  // duplicate, and asks. Cancelling leaves everything as it is.
  service.next('GET /app/story/mine', { code: 500 })
  await button(page, '存草稿').click()
  await answer(page, '确认剧本语言', '确认')
  await answer(page, '上次的请求可能已经成功', '取消')
  // Now the list can be read, and the text goes to the story that the lost save has made.
  await tapFor(button(page, '存草稿'), '已存草稿')
  // Both titles end in this character, so a duplicate under the old title would show up here. The
  // engine is that of the first editor, not the chapter-beat of the later one.
  expect(allStories(service).filter(({ title }) => title?.endsWith('伞'))).toMatchObject([
    { title: '还伞', engine: 'otome' },
  ])
})

test.each([
  ['接着写', '写了很久'],
  ['不要了', '另一台手机上改的'],
])(
  'text based on an older version than the stored one is kept only after a question: %s',
  async (choice, title) => {
    const { page, service, go } = await openEditor('id=5001')
    await field(page, '标题').fill('写了很久')
    // One save fails, so the text stays on the device together with the version it was based on.
    await page.route('**/story/save', call => call.abort(), { times: 1 })
    await leave(page)
    await answer(page, '这一稿没能保存', '稍后再说')
    // Changes the stored story behind the page's back, as another device would.
    storyOf(service, 5001).content.title = '另一台手机上改的'
    await go(`/${route}?id=5001`)
    await page.getByText('后来在别处改过').waitFor()
    await button(page, choice).click()
    await expect.poll(() => field(page, '标题').inputValue()).toBe(title)
  },
)

test('an older story without roles is saved without a question, also with a text that an older build has kept', async () => {
  // The stored story has only the old field role. The editor reads it as one role with that text
  // as its setting, which is the form found in the kept base.
  const roles = [{ id: 'c1', name: '', brief: '', setting: '守灯人' }]
  // The kept script has just a title, so the fields that an older build did not write must be
  // filled in.
  const kept = { key: '5001', owner: '1001', engine: 'chapter-beat', script: { title: '写了很久' } }
  const { page, service } = await openApp({
    route: `/${route}?id=5001`,
    storage: {
      'story:unsaved': [
        { ...kept, base: JSON.stringify({ title: '借灯', subtitle: '', characters: roles }) },
      ],
    },
    // Both forms say the same, so the difference between them must not count as a change made
    // elsewhere.
    prepare: async (_, service) =>
      Object.assign(storyOf(service, 5001), { content: { title: '借灯', role: '守灯人' } }),
  })
  await expect.poll(() => field(page, '标题').inputValue()).toBe('写了很久')
  // Goes straight to the toast. A question in between would make this wait fail.
  await tapFor(button(page, '存草稿'), '已存草稿')
  expect(storyOf(service, 5001).title).toBe('写了很久')
})

test('what was written on another device is shown, or replaced only after a question', async () => {
  const { page, service } = await openEditor('id=5001')
  // Sharing the service makes the second app another device of the same account.
  const { page: phone } = await openApp({ route: `/${route}?id=5001`, service })
  const saved = () => storyOf(service, 5001).title
  const question = dialog(page, '在别处改过')
  await field(page, '标题').waitFor()
  await field(phone, '标题').fill('手机上改的')
  await tapFor(button(phone, '存草稿'), '已存草稿')
  // Nothing was changed on this page, so coming back from the trial run may simply show the newer
  // text from the phone.
  await button(page, '试跑').click()
  await waitForPage(page, 'pages/world/story/play/index')
  await page.goBack()
  await expect.poll(() => field(page, '标题').inputValue()).toBe('手机上改的')

  await field(phone, '标题').fill('手机上又改了')
  await tapFor(button(phone, '存草稿'), '已存草稿')
  // Now both devices hold changes, so saving has to ask.
  await field(page, '一句话').fill('平板上写了一晚')
  await button(page, '存草稿').click()
  await button(question, '稍后再说').click()
  await question.waitFor({ state: 'detached' })
  // Putting the question off loses neither side: the service keeps the phone's text and the page
  // its own.
  expect([saved(), await field(page, '一句话').inputValue()]).toEqual(['手机上又改了', '平板上写了一晚'])

  // A lost reply of one's own is no other device.
  await button(page, '存草稿').click()
  service.next(save, { lose: true })
  // The overwriting save is stored, but its reply is lost. The page can say only that the result
  // is unknown.
  await tapFor(button(question, '仍然保存'), '结果未知')
  await field(page, '一句话').fill('平板上写了一夜')
  await tapFor(button(page, '存草稿'), '已存草稿')
  // The title is the one this page had loaded, not the phone's latest: saving anyway replaces the
  // whole story, not just the changed field.
  expect(storyOf(service, 5001)).toMatchObject({ title: '手机上改的', subtitle: '平板上写了一夜' })
})

test('an opening over the quota is not submitted until the user is a member; a refused submission is linted', async () => {
  const { page, service } = await openEditor('id=5001', async (_, service) => {
    // One character over the 2000 that a non-member may submit.
    storyOf(service, 5001).content.opening = '雨'.repeat(2001)
  })
  await button(page, '检查与发布').click()
  await button(page, '提交发布').click()
  await answer(page, '字数不够写？', '去开通')
  await waitForPage(page, 'pages/member/index')
  grantMembership(service, 1)
  await page.goBack()
  await button(page, '头部').click()
  // On coming back the editor must use the limit of the new membership without being opened anew.
  await page.getByText('2001/10000').waitFor()

  service.next('POST /app/story/{storyId}/publish', { code: 400, msg: '今天提交得太多了' })
  await button(page, '检查与发布').click()
  await button(page, '提交发布').click()
  await answer(page, '现在提交发布？', '提交发布')
  await dialog(page, '还不能发布').getByText('今天提交得太多了').waitFor()
  // The refusal of the service is shown, and the page then asks for a check of this same story to
  // name possible reasons.
  await expect.poll(() => bodiesOf(service, 'POST /app/story/lint')).toMatchObject([{ id: 5001 }])
})

test('a template replaces written text only after a question, and not when it fails to load', async () => {
  const { page, service } = await openEditor('id=5001')
  const question = '要用这本盖掉当前内容吗？'
  const sheet = dialog(page, '模板')
  await button(page, '模板').click()
  await button(sheet, /审核中/).click()
  // The story being edited is not offered as its own template.
  expect(await button(sheet, /红星影院的午夜场/).count()).toBe(0)
  // The reply has no content, so the template counts as not loaded, and the written text stays.
  service.next('GET /app/story/{storyId}', { data: { id: 5002 } })
  await tapFor(button(dialog(page, question), '盖掉并套用'), '加载失败')

  await button(page, '检查与发布').click()
  await button(page, '模板').click()
  await button(sheet, /长安借灯人 预设/).click()
  await answer(page, question, '取消')
  // The heading still shows the old title, so cancelling has changed nothing.
  await page.getByRole('heading', { name: '红星影院的午夜场' }).waitFor()
  await button(sheet, /长安借灯人 预设/).click()
  await answer(page, question, '盖掉并套用')
  await expect.poll(() => field(page, '标题').inputValue()).toBe('长安借灯人')
  await tapFor(button(page, '存草稿'), '已存草稿')
  // The chapters come from the template as well, not only the title, and they are stored under the
  // same id.
  expect(storyOf(service, 5001).content.chapters.map(({ title }) => title)).toEqual([
    '借灯',
    '曲江雪',
    '还灯',
  ])
})

test('a reload keeps unsaved text, and after the first save reopens that story', async () => {
  const { page, service, go } = await openEditor('engine=chapter-beat')
  const title = () => field(page, '标题').inputValue()
  await field(page, '标题').fill('第一稿')
  // The templates' code is gone after a deploy, so the app reloads itself.
  await page.route('**/assets/presets-*.js', request => request.abort(), { times: 1 })
  // The wait for the load event starts before the click that causes the reload.
  await Promise.all([page.waitForEvent('load'), button(page, '模板').click()])
  await expect.poll(title).toBe('第一稿')
  // Puts the help page after the editor in the history, so that goForward can later leave the
  // saved story and goBack return to it.
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  await page.goBack()
  await button(page, '存草稿').click()
  await tapFor(button(dialog(page, '确认剧本语言'), '确认'), '已存草稿')
  // That entry of the history still names the editor without an id.
  await page.goForward()
  await waitForPage(page, 'pages/help/index')
  await page.goBack()

  await field(page, '标题').fill('第二稿')
  await page.reload()
  await expect.poll(title).toBe('第二稿')
  await tapFor(button(page, '存草稿'), '已存草稿')
  // The first save makes the story and has no id. The second names that story, so the entry
  // without an id did not create another one.
  expect(bodiesOf(service, save).map(({ id }) => id)).toEqual([undefined, allStories(service)[0].id])
})

test('a covered editor is the only one of its story, and no other account sees its text', async () => {
  const app = await openEditor('id=5001')
  const { page, service } = app
  const title = () => field(page, '标题').inputValue()
  await field(page, '标题').fill('写了很久')
  // The link opens a page on top of the editor, which stays underneath with its unsaved text.
  await app.followLink('/pages/world/user/index')
  await waitForPage(page, 'pages/world/user/index')
  await topPage(page).getByRole('navigation').getByRole('button').first().click()
  await answer(page, '还有内容没有保存', '继续编辑')
  // Opening the same story from the list must lead to the text being written, not to a second
  // editor with the stored version.
  await topPage(page).getByText('红星影院的午夜场').first().click()
  await waitForPage(page, route)
  expect(await title()).toBe('写了很久')

  // The refused save leads to the login, and the email decides whether the same account or another
  // one comes back.
  async function saveAfterExpiry(email: string) {
    service.next(save, { code: 401, msg: '登录已过期' })
    await button(page, '存草稿').click()
    await button(page.getByRole('dialog'), '登录').click()
    await signInByEmail(page, service, email)
  }
  await saveAfterExpiry(service.user.email)
  // The service gets the text without another tap: after the login of the same account the save is
  // repeated.
  await expect.poll(() => storyOf(service, 5001).title).toBe('写了很久')
  await waitForPage(page, route)

  await field(page, '标题').fill('写得更久')
  await saveAfterExpiry('minor@quenvale.test')
  // Another account is taken away from the editor, whose text is not its own.
  await waitForPage(page, home)
  await app.go(`/${route}?engine=otome`)
  await waitForPage(page, route)
  // The new editor is blank, although the text of the first account is still kept on this device.
  expect(await title()).toBe('')
  await app.go('/pages/world/user/index')
  await button(page, '设置').click()
  await button(page, '退出登录').click()
  await signInByEmail(page, service, service.user.email)
  await waitForPage(page, home)
  await app.go(`/${route}?id=5001`)
  // The owner finds the text again after signing in, even with another account in between.
  await expect.poll(title).toBe('写得更久')

  await app.followLink('/pages/world/user/index')
  await waitForPage(page, 'pages/world/user/index')
  await topPage(page).getByRole('navigation').getByRole('button').first().click()
  await answer(page, '还有内容没有保存', '放弃')
  await waitForPage(page, home)
  await app.go(`/${route}?id=5001`)
  // Discarding drops the later text. What returns is the version saved after the first login, not
  // the original one.
  await expect.poll(title).toBe('写了很久')
})
