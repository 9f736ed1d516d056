import { expect, test } from 'vitest'
import { allAgents, findAgent } from '../../service/agents'
import { identityOf, personAged } from '../../service/account/identity'
import { socialOf } from '../../service/world/social'
import { allStories } from '../../service/story/stories'
import { topRoute } from '../shell/support'
import { bodiesOf, button, holdRequests, openApp, tapFor, topPage } from '../support'
import { signInByEmail } from '../support/captcha'
import { ownPage, swipe } from './support'

const friendsPage = `${ownPage}?userId=1002`

test('a visitor sees the login prompt, whoever the link names, and an invite link asks for the login', async () => {
  const { page, service } = await openApp({ link: `${friendsPage}&invite=1`, signedIn: false })
  await button(page.getByRole('dialog'), '取消').click()
  await page.getByRole('heading', { name: '登录后查看个人信息' }).waitFor()
  await button(topPage(page), '登录').click()
  await expect.poll(topRoute(page)).toBe('pages/auth/login/index')
  expect(bodiesOf(service, 'GET /agent/word/userInfo/{userId}')).toEqual([])
  await signInByEmail(page, service, service.user.email)
  await expect.poll(topRoute(page)).toBe('pages/world/user/index')
  await expect.poll(() => bodiesOf(service, 'GET /agent/word/userInfo/{userId}')).toHaveLength(1)
})

test('following and blocking change with the response, once for a double tap', async () => {
  const { page, service } = await openApp({
    route: friendsPage,
    phone: 'android',
    prepare: async (_, service) => (socialOf(service).follows = []),
  })
  await button(page, '0 粉丝').waitFor()
  service.next('POST /agent/word/follow', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '关注'), '服务忙')

  await button(page, '关注').evaluate((follow: HTMLElement) => [follow.click(), follow.click()])
  await button(page, '暂不开启').click() // the consent to notifications, asked only once
  await button(page, '1 粉丝').waitFor()
  await button(page, '取消关注').click()
  await button(page, '0 粉丝').waitFor()
  expect(bodiesOf(service, 'POST /agent/word/follow').map(({ flag }) => flag)).toEqual(['1', '1', '0'])

  service.next('GET /agent/word/userInfo/{userId}', { code: 500 })
  await button(page, '屏蔽').click()
  await button(page, '取消屏蔽').waitFor()
  expect(socialOf(service).blocks).toEqual([{ userId: 1001, targetId: 1002 }])
})

test('a report needs a reason, survives a failure, and names its reasons in the order of the taps', async () => {
  const { page, service } = await openApp({ route: friendsPage })
  await button(page, '举报').click()
  await tapFor(button(page, '确认'), '请选择或输入举报内容')
  for (const reason of ['垃圾信息', '暴力言论', '仇恨言论', '暴力言论']) await button(page, reason).click()
  await page.getByRole('textbox').fill(' 刷屏 ')
  service.next('POST /agent/word/user/report', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '确认'), '服务忙')
  await tapFor(button(page, '确认'), '举报成功')
  expect(socialOf(service).reports).toEqual([
    { userId: 1001, targetId: 1002, message: '垃圾信息;仇恨言论;刷屏' },
  ])
})

test("another user's dolls and stories page by themselves, also when a response is late", async () => {
  let release!: () => void
  const { page } = await openApp({
    route: friendsPage,
    async prepare(page, service) {
      const doll = findAgent(service, 3003)!
      for (let n = 1; n <= 25; n++)
        allAgents(service).push({ ...doll, agentId: `9${n}`, agentName: `第${n}只` })
      release = await holdRequests(page, '**/userAgent/**', 1)
    },
  })
  await page.getByRole('tab', { name: '剧本' }).click()
  await page.getByText('寄存一杯咖啡').waitFor()
  release()
  await page.getByRole('tab', { name: '公养' }).click()
  await page.getByText('第1只').waitFor()
  await page.mouse.move(200, 400)
  await expect
    .poll(() => page.mouse.wheel(0, 800).then(() => page.getByText('第25只').count()), { timeout: 20_000 })
    .toBe(1)
  await page.getByText('第25只').click()
  await expect.poll(() => page.url()).toContain('pages/world/detail/index?id=925')
})

test('a profile that failed can be retried; a deleted one has no stories', async () => {
  const { page } = await openApp({
    route: friendsPage,
    async prepare(_, service) {
      service.next('GET /agent/word/userInfo/{userId}', { code: 500, msg: '服务忙' })
      service.next('GET /agent/word/userInfo/{userId}', { data: { userId: 1002, isDeleted: '1' } })
    },
  })
  await button(page.getByRole('alert').filter({ hasText: '服务忙' }), '重试').click()
  await page.getByRole('heading', { name: '未定名' }).waitFor()
  expect(await topPage(page).getByRole('tab').allInnerTexts()).toEqual(['角色'])
})

test('the own page fetches the user record that the login did not bring', async () => {
  const { page } = await openApp({ route: ownPage, storage: { userInfo: {} } })
  await topPage(page).getByRole('heading', { name: '栗子' }).waitFor()
})

test('own stories are published, withdrawn and deleted by a swipe; a failed reload keeps them', async () => {
  const { page, service } = await openApp({ route: `${ownPage}?userId=1001` })
  const dialog = page.getByRole('dialog')
  const card = (title: string) => page.getByRole('button', { name: title })
  async function act(title: string, action: string, notice: string) {
    await swipe(card(title), -170)
    await button(page.locator('.swipe-row', { hasText: title }), action).click()
    await button(dialog, action).click()
    await dialog.getByText(notice).waitFor()
    await button(dialog, '确认').click()
  }

  await act('红星影院的午夜场', '提交发布', '已提交审核')
  await card('红星影院的午夜场').getByText('审核中').waitFor()
  await act('红星影院的午夜场', '撤回', '已撤回')
  await card('红星影院的午夜场').getByText('草稿').waitFor()
  await act('未命名剧本', '提交发布', '剧本还没有标题')
  await act('未命名剧本', '删除', '已删除')
  await card('未命名剧本').waitFor({ state: 'detached' })
  expect(allStories(service).map(({ id }) => id)).not.toContain(5003)

  service.next('GET /app/story/mine', { code: 500, msg: '服务忙' })
  await page.getByRole('tab', { name: '剧本' }).click()
  await page.getByRole('alert').getByText('服务忙').waitFor()
  await card('师父的兔子灯').getByText('已发布 v2').click()
  await expect.poll(topRoute(page)).toBe('pages/world/story/editor/index')
})

test('the doll tab opens a doll on the home page', async () => {
  const { page } = await openApp({ route: ownPage })
  await page.getByRole('tab', { name: '选娃' }).click()
  await topPage(page).getByText('松烟').click()
  await expect.poll(() => page.url()).toContain('agentId=2003')
})

test('every setting leads to its page, and the identity is read again on return', async () => {
  const { page, service } = await openApp({
    route: ownPage,
    prepare: async (_, service) => (identityOf(service).person = undefined),
  })
  const settings = page.getByRole('dialog', { name: '设置' })
  await button(page, '实名未认证').waitFor()
  for (const [entry, route, staysOpen] of [
    ['消息通知', 'pages/settings/push/index', true],
    ['实名认证 未认证', 'pages/user/identityAuth/index', false],
    ['账号绑定', 'pages/settings/accountBinding/index', true],
    ['社区公约', 'pages/webview/index', false],
    ['关于', 'pages/Regarding/index', false],
  ] as const) {
    if (!(await settings.count())) await button(page, '设置').click()
    await button(settings, entry).click()
    await expect.poll(topRoute(page)).toBe(route)
    if (entry === '关于') identityOf(service).person = personAged(15)
    await page.goBack()
    await expect.poll(topRoute(page)).toBe('pages/world/user/index')
    await expect.poll(() => settings.count()).toBe(Number(staysOpen))
  }

  await button(page, '设置').click()
  await settings.getByText('未成年人模式').waitFor()
  await settings.getByText('+86****8000').waitFor()
  await button(settings, '显示完整账号').click()
  await settings.getByText('+8613800138000').waitFor()
  await tapFor(button(settings, '版本更新'), '已是最新版本')
  await swipe(button(settings, '关于'), 60)
  await swipe(button(settings, '关于'), 90, 20)
  await settings.waitFor({ state: 'detached' })
  expect(await topRoute(page)()).toBe('pages/world/user/index')
})

test('relation lists load when first opened, show a failure, and lead to the person or the own doll', async () => {
  const { page, service } = await openApp({ route: ownPage })
  const tab = (name: string) => page.getByRole('tab', { name })
  service.next('GET /agent/word/fansList/{userId}', { code: 500, msg: '服务忙' })
  await button(page, /粉丝/).click()
  await page.getByRole('alert').getByText('服务忙').waitFor()
  socialOf(service).follows = [{ userId: 1002, targetId: 1001 }]
  await button(page, '重试').click()
  await button(page, '阿迟').click()
  await topPage(page).getByRole('heading', { name: '阿迟' }).waitFor()
  await page.goBack()

  await tab('关注').click()
  await page.getByText('暂无相关用户').waitFor()
  const deleted = { userId: 1002, oriAgentId: 1, oriAgentDeleted: 1, companionDays: 3.7 }
  service.next('GET /agent/word/adoptUsers/{userId}', { data: { total: 1, list: [deleted] } })
  await tab('领养').click()
  await tapFor(button(page, /娃已删除 陪伴 3 天/), '进不去娃屋了')
  await tab('粉丝').click()
  await tab('寄养').click()
  await button(page, /寄养人.*月见/).click()
  await expect.poll(() => page.url()).toContain('agentId=2001')
  expect(bodiesOf(service, 'GET /agent/word/fansList/{userId}')).toHaveLength(2)
})
