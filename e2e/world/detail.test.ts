import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allAgents, findAgent } from '../../service/agents'
import { signInByEmail } from '../support/captcha'
import { button, expectToast, fingerOn, holdRequests, openApp, waitForPage } from '../support'
import { card, feedRoute, sentTo, swipe, topUrl } from './support'

const detail = '/pages/world/detail/index'
const copy = 'POST /agent/word/copy/{agentId}'
const doll = (page: Page, name: string) => page.getByRole('article', { name })
/** Also waits until no slide or dialog covers it. */
const ready = (page: Page, name: string) =>
  doll(page, name).getByRole('button', { name }).click({ trial: true })

test('swipes through photos and dolls, and returns to the feed as it was', async () => {
  const { page, service } = await openApp({ route: feedRoute })
  await card(page, '霜序').click()
  await ready(page, '霜序')
  await swipe(page, 150, 20)
  await page.getByRole('img', { name: '3/3' }).waitFor()

  await swipe(page, 0, -150)
  await ready(page, '麦穗')
  await swipe(page, 0, -150)
  await ready(page, '夜行灯')
  // The user's own doll cannot be adopted, and is read from its configuration.
  await button(page, '作者：栗子').waitFor()
  expect(await button(page, '领养').count()).toBe(0)
  expect(sentTo(service, 'GET /agent/{agentId}')).toHaveLength(1)

  await swipe(page, 0, 150)
  await ready(page, '麦穗')
  await button(page, '返回').click()
  await card(page, '霜序').click({ trial: true })
  expect(sentTo(service, 'GET /agent/word')).toHaveLength(1)
})

test('adopts after a refusal, then leads to the copy', async () => {
  const { page, service } = await openApp({ route: `${detail}?id=3101` })
  const before = findAgent(service, 3101)!.adoptCnt!
  service.next(copy, { code: 55008 })
  service.next(copy, { code: 500, msg: '名字不合适' })
  await button(page, '领养').click()
  await button(page, '确认领养').click()
  await page.getByText('30').waitFor() // the limit for members
  await page.goBack()

  await button(page, '领养').click()
  await page.getByLabel('娃的姓名').fill('小樱')
  await button(page, '确认领养').click()
  await page.getByText('名字不合适').waitFor()
  await button(page, '确认领养').dblclick()
  await expect.poll(() => topUrl(page)).toBe('/homeCom/role-config/index?agentId=4001')
  expect(allAgents(service).at(-1)).toMatchObject({ agentId: '4001', agentName: '小樱', oriId: '3101' })
  expect(findAgent(service, 3101)!.adoptCnt).toBe(before + 1)

  await page.goBack()
  await page.getByRole('button', { name: '领养', pressed: true }).click()
  await expect.poll(() => topUrl(page)).toBe('/homeCom/role-config/index?agentId=4001')
})

test('an adoption whose login has expired goes through after the login, once', async () => {
  const { page, service } = await openApp({ link: `${detail}?id=3101&adopt=1` })
  const before = allAgents(service).length
  service.next(copy, { code: 401, msg: '登录已过期' })
  await button(page, '确认领养').click()
  await button(page, '登录').click()
  await signInByEmail(page, service, service.user.email)
  await expect.poll(() => topUrl(page)).toContain('role-config')
  expect(allAgents(service)).toHaveLength(before + 1)
})

test('an adoption that is answered late opens nothing over another page', async () => {
  const { page, go } = await openApp({
    link: `${detail}?id=3101&adopt=1`,
    prepare: page => page.clock.install(),
  })
  const release = await holdRequests(page, '**/agent/word/copy/*')
  await button(page, '确认领养').click()
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  await expectToast(page, '生成娃娃成功', async () => release())
  await page.clock.runFor(2000)
  expect(await topUrl(page)).toBe('/pages/help/index')
})

test('the home page below lists the doll that was just adopted', async () => {
  const { page, go } = await openApp()
  await page.getByText('1 / 5').waitFor()
  await go(`${detail}?id=3101&adopt=1`)
  await button(page, '确认领养').click()
  await expect.poll(() => topUrl(page)).toContain('role-config')
  await page.evaluate(() => history.go(-2))
  await page.getByText('1 / 6').waitFor()
})

test('an adoption link outlasts the login, and only opens the dialog', async () => {
  const { page, service } = await openApp({
    link: `${detail}?id=3101&adopt=1&share=s&guest=g`,
    signedIn: false,
  })
  await page.getByText('登录后即可领养这只公养娃').waitFor()
  await button(page, '登录').click()
  await expect.poll(() => topUrl(page)).toBe('/pages/auth/login/index')
  await signInByEmail(page, service, service.user.email)
  expect(await page.getByLabel('娃的姓名').inputValue()).toBe('樱时')
  expect([...sentTo(service, copy), ...sentTo(service, 'POST /app/share/agent/claim')]).toEqual([])
})

test('a visitor who signs in returns to the doll reached by swiping, and goes on adopting it', async () => {
  const { page, service } = await openApp({ route: feedRoute, signedIn: false })
  await card(page, '樱时').click()
  await ready(page, '樱时')
  await swipe(page, 0, -150)
  await ready(page, '霜序')
  await button(page, '评论').click()
  await page.getByRole('region').getByRole('button').click()
  await expect.poll(() => topUrl(page)).toBe('/pages/auth/login/index')
  await page.goBack()
  await page.keyboard.press('Escape')
  await button(page, '领养').click()
  await button(page, '登录').click()
  await signInByEmail(page, service, service.user.email)
  expect(await page.getByLabel('娃的姓名').inputValue()).toBe('霜序')
})

test('a share link claims the trial; the draft opens a trial chat, where the doll can be adopted', async () => {
  const { page, service } = await openApp({ link: `${detail}?id=3107&share=s&guest=g` })
  const intro = page.getByText('灯塔的第七代看守人')
  const collapsed = (await intro.boundingBox())!.height
  await button(page, '展开全部').click()
  await expect.poll(async () => (await intro.boundingBox())!.height).toBeGreaterThan(collapsed)
  expect(sentTo(service, 'POST /app/share/agent/claim')).toEqual([{ shareCode: 's', guestId: 'g' }])

  await page.getByRole('textbox').fill(' 今晚有雾吗 ')
  await page.keyboard.press('Enter')
  await page.getByText('今晚有雾吗', { exact: true }).first().waitFor()
  expect(await topUrl(page)).toContain('agentId=3107&trial=1&agentName=汐&avatar=portraits/')

  allAgents(service).push({ ...findAgent(service, 2001)!, agentId: '4001', oriId: '3107' })
  await page.goBack()
  await page.getByRole('button', { name: '领养', pressed: true }).waitFor()
  expect(await page.getByRole('textbox', { name: '试聊' }).inputValue()).toBe('')
})

test('counts a new comment, shares, and reports by a long press', async () => {
  const { page, service } = await openApp({ route: `${detail}?id=3102` })
  await button(page, '评论').click()
  await page.getByRole('dialog').getByRole('textbox').fill('手真的很凉')
  await page.getByRole('dialog').getByRole('button', { name: '发送' }).click()
  await page.getByRole('listitem').getByText('手真的很凉').waitFor()
  await button(page, '关闭').click()
  await button(page, '评论 1').waitFor()

  service.next('GET /app/comment/access', { data: { visible: false, canComment: false } })
  await button(page, '评论 1').click()
  await page.getByText('评论暂未开放').waitFor()
  await button(page, '关闭').click()

  await button(page, '分享').click()
  await page.getByText('来领养「霜序」').waitFor()
  await button(page, '取消').click()
  await ready(page, '霜序')

  const touch = await fingerOn(page)
  await touch('touchStart', { x: 195, y: 350 })
  await page.getByRole('dialog', { name: '举报该内容' }).waitFor()
  await touch('touchEnd')
  await button(page, '确认').click()
  await page.getByText('请选择或输入举报内容').waitFor()
  for (const reason of ['垃圾信息', '儿童安全', '仇恨言论', '儿童安全']) await button(page, reason).click()
  await page.getByPlaceholder('请填写举报内容').fill('广告')
  service.next('POST /agent/word/agent/report', { status: 502 })
  await button(page, '确认').click()
  await page.getByText('举报失败').waitFor()
  await button(page, '确认').click()
  await page.getByText('举报成功').waitFor()
  expect(sentTo(service, 'POST /agent/word/agent/report').at(-1)).toEqual({
    agentId: '3102',
    flag: 1,
    message: '广告;垃圾信息;仇恨言论',
  })
})

test('a doll that does not load says why and leaves a way back', async () => {
  const { page } = await openApp({ link: `${detail}?id=2001&isSelf=1` })
  await page.getByText('这只娃已经不在世界里了').waitFor()
  await button(page, '返回').click()
  await expect.poll(() => topUrl(page)).toBe('/')
})
