/*
 * Checks that work typed into a form is not lost when the service answers its save with an expired
 * login. A table lists forms with the steps that fill them and the call they send; one test runs
 * each entry through refusal, sign-in and the automatic second sending. The other tests cover the
 * order of pages around a login: a page that needs one from the start, a second page opened over a
 * pending question, and going back before or just after the login is answered.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { Route } from '../../src/api/routes'
import { routeTable, type Route as PageRoute } from '../../src/shell/routes'
import {
  bodiesOf,
  button,
  chooseFiles,
  dialog,
  holdRequests,
  openApp,
  requestsTo,
  topPage,
  waitForPage,
} from '../support'
import { signInByEmail } from '../support/captcha'

/**
 * Given to service.next, this refuses one request. The app still holds its old login, so it learns
 * of the expiry from this reply alone.
 */
const expired = { code: 401, msg: '登录已过期' }
const acceptOffer = (page: Page) => button(dialog(page, '请先登录'), '登录').click()

/**
 * The empty type means the file can be recognised by its name or content only.
 */
const historyFile = { name: '聊天.txt', mimeType: '', buffer: Buffer.from('# 小满\n用户：在吗') }

interface Input {
  /**
   * Starts with a slash and may carry a query; the test strips both to find the page in
   * routeTable.
   */
  url: string
  /** Types something and taps "save". */
  enter: (page: Page) => Promise<void>
  /** The call that this sends, and a part of what it holds. */
  call: Route
  sent: object
}

/**
 * The first entry also serves saveAfterExpiry. The tests built on that expect its page, its call,
 * the text 小月的裙子 and a question before the login page, so another entry must not be put in front
 * of it.
 */
const inputs: Input[] = [
  {
    url: '/pages/world/vault/item-form/index',
    async enter(page) {
      await topPage(page).getByRole('textbox').first().fill('小月的裙子')
      await button(topPage(page), '保存').click()
    },
    call: 'POST /vault/items',
    sent: { name: '小月的裙子' },
  },
  {
    url: '/pages/world/story/play/index?playId=6001',
    async enter(page) {
      await page.getByRole('textbox', { name: '写下你的回应' }).fill('我在听')
      await button(page, '发送').click()
    },
    call: 'POST /app/story/reader/advance',
    sent: { userInput: '我在听' },
  },
  {
    url: '/pages/world/story/play/index?playId=6001',
    // The last passage of the log is edited, not the reader's own new text, so this covers a
    // dialog above the page as well.
    async enter(page) {
      await page.getByRole('log').getByRole('article').last().click({ button: 'right' })
      await button(page, /^编辑这一段/).click()
      await dialog(page, '编辑这一段').getByRole('textbox').fill('雨停了。')
      await button(page, '保存').click()
    },
    call: 'POST /app/story/reader/message/edit',
    sent: { content: '雨停了。' },
  },
  {
    url: '/pages/world/story/play/index?playId=6001',
    // The steps before the last tap send their own calls, which are answered as usual. The expiry
    // strikes at the commit, when the rewritten memory would be the most costly to lose.
    async enter(page) {
      await button(page, '阅读设置').click()
      await button(page, /提前结束这一章/).click()
      await button(page, '结束并去结算').click()
      await button(page, '本章到这里，去结算').click()
      await button(page, '改写').first().click()
      await topPage(page).getByRole('textbox').fill('一起等到了车')
      await button(page, /收进记忆/).click()
    },
    call: 'POST /app/story/reader/settle/commit',
    sent: {
      choice: 'kept',
      items: expect.arrayContaining([expect.objectContaining({ text: '一起等到了车' })]),
    },
  },
  {
    url: '/pages/world/story/detail/index?id=5006',
    // The doll dialog must be gone before the start button is tapped. The chosen doll 月见 is sent
    // as c1 with the id 2001.
    async enter(page) {
      await button(page, '选娃扮演').first().click()
      await button(page, /^月见/).click()
      await page.getByRole('dialog').waitFor({ state: 'detached' })
      await button(page, '开始这段剧情').click()
    },
    call: 'POST /app/story/reader/start',
    sent: { c1: '2001' },
  },
  {
    url: '/homeCom/role-config/index?agentId=2001',
    async enter(page) {
      await page.getByRole('textbox', { name: '角色介绍' }).fill('怕黑')
      await button(page, '保存配置').click()
    },
    call: 'PUT /agent/{agentId}',
    sent: { systemPrompt: '怕黑' },
  },
  {
    url: '/homeCom/persona-quiz/index?agentId=2001',
    async enter(page) {
      await button(page, '少年').click()
      await button(page, '暂存').click()
    },
    call: 'POST /app/persona-quiz/draft',
    sent: { answers: { age: { values: ['少年'] } } },
  },
  {
    url: '/pages/relation/index?agentId=2001',
    // The relation to 松烟 is removed on the page and sent with the save. The length of 5 checks the
    // number of edges left, not their content.
    async enter(page) {
      await button(page, '我知道了').click()
      await button(page, '松烟').click()
      await button(page, '删除关系').click()
      await button(page, '删除').click()
      await button(topPage(page), '保存').click()
    },
    call: 'POST /agent/relation',
    sent: { edges: { length: 5 } },
  },
  {
    url: '/pages/user/profile/index',
    async enter(page) {
      await button(page, '编辑').click()
      await page.getByLabel('个人简介').fill('喜欢雨天')
      await button(page, '保存').click()
    },
    call: 'PUT /user/profile',
    sent: { bio: '喜欢雨天' },
  },
  {
    url: '/pages/wa/tasks/detail?id=3',
    // The page's button and the dialog's confirmation have different names, and the call goes out
    // after the second. The search within the dialog keeps the two apart.
    async enter(page) {
      await button(page, '重新提交').click()
      await page.getByRole('textbox').fill('这次看得清')
      await button(page, '提交审核').click()
      await button(dialog(page, '确认提交任务？'), '提交审核').click()
    },
    call: 'POST /wa/tasks/{taskId}/submission',
    sent: { content: '这次看得清' },
  },
  {
    url: '/pages/sound/vud/mix?id=4003',
    async enter(page) {
      await page.getByRole('textbox').first().fill('睡前红茶')
      await button(page, '保存混音').click()
      await button(page, '确认保存').click()
    },
    call: 'POST /userVoice/mix',
    sent: { name: '睡前红茶' },
  },
  {
    url: '/pages/sound/vud/design?id=4002',
    // The prompt may hold more than the chosen style, so the entry looks for that part of it.
    async enter(page) {
      await button(page, /^软糯甜美/).click()
      await button(page, '生成试听音色').click()
    },
    call: 'POST /userVoice/design',
    sent: { prompt: expect.stringContaining('软糯甜美') },
  },
  {
    url: '/pages/voiceprint/index?agentId=2001',
    async enter(page) {
      await button(page, '编辑').click()
      await dialog(page, '编辑').getByLabel('姓名').fill('妈妈')
      await button(page, '保存').click()
    },
    call: 'PUT /agent/voice-print',
    sent: { sourceName: '妈妈' },
  },
  {
    url: '/pages/device/management/index?agentId=2001',
    // Enter does the saving here, so the resend cannot depend on a save button having been tapped.
    async enter(page) {
      await button(page, '月见的小夜灯').click()
      await page.getByRole('textbox', { name: '备注' }).fill('床头')
      await page.getByRole('textbox', { name: '备注' }).press('Enter')
    },
    call: 'PUT /device/update/{deviceId}',
    sent: { alias: '床头' },
  },
  {
    url: '/pages/auth/import/index',
    async enter(page) {
      await chooseFiles(page.getByText('点击添加聊天记录文件'), historyFile)
      await page.getByPlaceholder('TA 的名字，最多 10 个字').fill('小满')
      await page.getByText('让 TA 在Quenvale醒来').click()
    },
    call: 'POST /agent/{agentId}/chat-history/import/preview',
    sent: { file: expect.any(File) },
  },
  {
    url: '/pages/world/vault/item/index?id=8001',
    // Nothing is typed: a choice from a menu is sent at once and has to survive the login in the
    // same way.
    async enter(page) {
      await button(page, /^当前状态/).click()
      await page.getByRole('menuitemradio', { name: '未出手' }).click()
    },
    call: 'PUT /vault/items/{id}/status',
    sent: { status: 'unsold' },
  },
  {
    url: '/pages/world/vault/item-form/index',
    // The same page as the first entry, but the call comes from the category dialog over the form.
    async enter(page) {
      await button(page, '自定义').click()
      await dialog(page, '分类').getByRole('textbox').fill('小物')
      await button(page, '添加').click()
    },
    call: 'POST /vault/categories',
    sent: { name: '小物' },
  },
  {
    url: '/pages/world/vault/watch/index',
    async enter(page) {
      await button(page, '新增蹲物').click()
      await page.getByRole('textbox', { name: '名称' }).fill('兔耳帽')
      await button(page, '保存').click()
    },
    call: 'POST /vault/watchlist',
    sent: { name: '兔耳帽' },
  },
  {
    url: '/pages/world/wacal/index/index',
    async enter(page) {
      await button(page, '记一笔').click()
      await page.getByRole('textbox').fill('换了新裙子')
      await button(page, '保存到这天').click()
    },
    call: 'POST /wacal/notes',
    sent: { content: '换了新裙子' },
  },
  {
    url: '/diyVudPage/avatar/plan-submit',
    async enter(page) {
      await page.getByPlaceholder('企划名称').fill('心动小镇')
      await button(page, '提交申请').click()
    },
    call: 'POST /bjd/plans/submission',
    sent: { name: '心动小镇' },
  },
  {
    url: '/diyVudPage/avatar/item-submit',
    // The link is still in its field when the form is submitted, and must be among the sent links
    // all the same.
    async enter(page) {
      await button(page, '粘贴新链接').click()
      await page.getByPlaceholder('粘贴商品页或笔记链接').fill('https://example.com/a') // not confirmed
      await button(page, '提交词条').click()
    },
    call: 'POST /bjd/items/submission',
    sent: { sourceLinks: [{ url: 'https://example.com/a' }] },
  },
  {
    url: '/diyVudPage/avatar/plan-detail?id=5001',
    async enter(page) {
      await button(page, '词条有误？ 高度').click()
      await dialog(page, '反馈词条有误').getByRole('textbox').first().fill('是 26cm')
      await button(page, '提交').click()
    },
    call: 'POST /bjd/plans/feedback',
    sent: { content: '是 26cm' },
  },
  {
    url: '/diyVudPage/avatar/plan-detail?id=5001',
    // Shares its page with the entry before but sends another call, from the comment field.
    async enter(page) {
      await page.getByRole('textbox', { name: '评论' }).fill('好想要')
      await button(page, '发送').click()
    },
    call: 'POST /app/comment',
    sent: { content: '好想要' },
  },
  {
    url: '/pages/world/murmur/index',
    // The introduction is skipped first, as it would keep the comment button out of reach.
    async enter(page) {
      await button(page, '跳过').click()
      await button(page, '评论').first().click()
      await page.getByRole('textbox').fill('别站太久')
      await button(page, '发送').click()
    },
    call: 'POST /app/murmur/comment',
    sent: { content: '别站太久' },
  },
]

test.each(inputs)('what is typed on $url survives an expired login', async ({ url, enter, call, sent }) => {
  const { page, service } = await openApp({ route: url })
  // Set after the page has opened, so just the save is refused; the second request gets the normal
  // answer.
  service.next(call, expired)
  await enter(page)
  // A page marked with login in routeTable goes to the login page by itself, while others ask
  // first. For '/pages/relation/index?agentId=2001' the key is 'pages/relation/index'.
  if (!routeTable[url.slice(1).split('?')[0] as PageRoute].login) await acceptOffer(page)
  await signInByEmail(page, service, service.user.email)
  // The first request is the refused one and the second must follow the login without another tap.
  // Waiting for it matters: the refused body holds the same text and would satisfy the next check.
  await expect.poll(() => requestsTo(service, call).length).toBe(2)
  expect(bodiesOf(service, call).at(-1)).toMatchObject(sent)
})

test('a page that needs a login opens the login page at once, and stays below it', async () => {
  const { page, service, go } = await openApp({ route: '/pages/help/index' })
  // The refusal comes while the page loads, before the user has done anything on it, so there is
  // no question to accept.
  service.next('GET /agent/relation/{agentId}', expired)
  await go('/pages/relation/index?agentId=2001')
  await waitForPage(page, 'pages/auth/login/index')
  await signInByEmail(page, service, service.user.email)
  // The login page was put on top and did not replace this one, so signing in uncovers it again.
  await waitForPage(page, 'pages/relation/index')
})

/** Opens the first form of the table, whose save is refused. */
async function saveAfterExpiry() {
  const [{ url, call, enter }] = inputs
  const app = await openApp({ route: url })
  app.service.next(call, expired)
  await enter(app.page)
  return app
}

test.each(['the question', 'the login page'])(
  'a page opened over %s loads, and its own offer of the login counts for both',
  async cover => {
    const { page, service, go } = await saveAfterExpiry()
    // From here the vault form has an unsent save waiting for a login. The two cases differ in
    // what covers that form when the next pages open.
    await dialog(page, '请先登录').waitFor()
    if (cover === 'the login page') {
      await acceptOffer(page)
      await waitForPage(page, 'pages/auth/login/index')
    }
    await go('/pages/world/vault/todo/index')
    // Shows that the pending login does not hold back the requests of a page opened later.
    await topPage(page).getByText('冬夜礼裙').waitFor()
    await go('/pages/user/profile/index')
    await waitForPage(page, 'pages/user/profile/index')
    // A second save is refused while the first still waits, so two forms now depend on one login.
    service.next('PUT /user/profile', expired)
    await button(topPage(page), '编辑').click()
    await page.getByLabel('个人简介').fill('喜欢雨天')
    await button(topPage(page), '保存').click()
    await acceptOffer(page)
    await signInByEmail(page, service, service.user.email)
    // A single sign-in must send both saves again, including that of the form further down the
    // stack.
    for (const call of ['PUT /user/profile', 'POST /vault/items'] as const)
      await expect.poll(() => requestsTo(service, call).length).toBe(2)
    // The user returns to the page where the login was accepted, not to the form that asked first.
    await waitForPage(page, 'pages/user/profile/index')
  },
)

test('a login that is answered after its page was left changes nothing', async () => {
  const { page, service } = await saveAfterExpiry()
  await acceptOffer(page)
  // Holds the login request so that the user can leave while it is still open. It has to be in
  // place before signing in.
  const release = await holdRequests(page, '**/user/captchaLoginRegister')
  // Signs in as someone else on purpose: if the late answer were applied, the stored email would
  // change.
  await signInByEmail(page, service, 'minor@quenvale.test')
  await page.goBack()
  await waitForPage(page, 'pages/world/vault/item-form/index')
  // Starts to listen before the release, or a quick response could pass unnoticed.
  const answered = page.waitForResponse('**/user/info')
  release()
  // The body has to have arrived before the checks, as until then the app could not have applied
  // it and they would prove nothing.
  await (await answered).finished()
  expect(await page.evaluate(() => JSON.parse(localStorage.userInfo).email)).toBe(service.user.email)
  expect(await topPage(page).getByRole('textbox').first().inputValue()).toBe('小月的裙子')
})

test('back during the welcome returns to the page below, with what the new user has there', async () => {
  const { page, service, go } = await openApp({
    route: '/pages/relation/index?agentId=2001',
    signedIn: false,
  })
  await go('/pages/auth/login/index')
  await waitForPage(page, 'pages/auth/login/index')
  await signInByEmail(page, service, service.user.email)
  // The login has been answered by now, unlike in the test before, so going back must keep the new
  // user signed in.
  await page.getByText('登录成功').waitFor()
  await page.goBack()
  await waitForPage(page, 'pages/relation/index')
  // 松烟 comes from the user's relations, so the page below must have loaded again after being
  // opened by a visitor.
  await button(page, '松烟').waitFor()
})
