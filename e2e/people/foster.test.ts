import { expect, test } from 'vitest'
import { allAgents, findAgent } from '../../service/agents'
import { fosteringOf } from '../../service/world/fostering'
import { write } from '../chat/support'
import { topRoute } from '../shell/support'
import { bodiesOf, button, expectToast, openApp, tapFor, waitForPage, waitForTransient } from '../support'
import { signInByEmail } from '../support/captcha'
import { openAsFriend, savePicture } from './support'

const sharePage = '/pages/world/foster/share/index?agentId=2001&agentName=' + encodeURIComponent('月见')
const acceptPage = '/pages/world/foster/accept/index?code=moon'

test('a friend scans the card, sees what was picked and takes the doll in once; the owner ends it', async () => {
  const { page, service } = await openApp({ route: sharePage })
  await page.getByText('旧图书馆做管理员').waitFor()
  await button(page, '选择聊天记录').click()
  await page.getByRole('textbox').fill('捂一捂')
  await page.getByRole('dialog').getByRole('checkbox').click()
  await button(page, '加入长图').click()
  const { link } = await savePicture(button(page, '保存长图'))

  const { page: friend, go } = await openAsFriend(service, { link: new URL(link).hash.slice(1) })
  await friend.getByText('旧图书馆做管理员').waitFor()
  await friend.getByText('我给你捂一捂').waitFor()
  expect(bodiesOf(service, 'POST /app/foster/bind')).toEqual([])
  // Taps until the page has gone.
  await button(friend, '确认领养').evaluate(
    (confirm: HTMLElement) => void setInterval(() => confirm.isConnected && confirm.click(), 20),
  )
  await expect.poll(topRoute(friend)).toBe('homeCom/role-config/index')
  expect(bodiesOf(service, 'POST /app/foster/bind')).toHaveLength(1)

  await button(page, '寄养列表').click()
  await page.getByText('正被 2 位').waitFor()
  await button(page, '取消').first().click()
  await page.getByText('确定取消 阿迟 的寄养').waitFor()
  service.next('GET /app/foster/list/{agentId}', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '确认'), '已取消寄养')
  await page.getByRole('alert').getByText('服务忙').waitFor()
  await page.getByText('正被 1 位').waitFor()
  expect(allAgents(service).at(-1)).toMatchObject({ userId: 1002, oriId: '2001', publishStatus: 7 })
  await go('/pages/message/index/index')
  await friend.getByText('「月见」被接回家了').click()
  await friend.getByText('重连中').waitFor()
  await expectToast(friend, '寄养已被收回', () => write(friend, '在吗'))
})

test('after a section is unticked, the link that still shows it is neither saved nor shared', async () => {
  const { page, service } = await openApp({ route: sharePage })
  const route = 'POST /app/foster/share'
  const intro = page.getByRole('checkbox', { name: '图文介绍' })
  const first = await savePicture(button(page, '保存长图'))

  await intro.click()
  service.next(route, { code: 500, msg: '服务忙' })
  await tapFor(button(page, '分享给好友'), '服务忙')
  expect(await page.getByRole('dialog').count()).toBe(0)
  service.next(route, { data: {} })
  await tapFor(button(page, '保存长图'), '生成失败')

  const { link, ...size } = await savePicture(button(page, '保存长图'))
  expect(size).toEqual({ width: 1500, height: 2600 })
  expect(fosteringOf(service).shares.get(link.split('code=')[1])).toMatchObject({ includeIntro: 0 })
  await button(page, '分享给好友').click()
  expect(await page.getByRole('dialog').innerText()).not.toContain('图书馆')
  await page.goBack()

  await intro.click()
  expect((await savePicture(button(page, '保存长图'))).link).toBe(first.link)
  expect(bodiesOf(service, route)).toHaveLength(4)
})

test('the picker shows a failure, takes twenty messages, and forgets what was not confirmed', async () => {
  const { page, service } = await openApp({ route: sharePage })
  const history = 'GET /agent/{agentId}/chat-history/{sessionId}'
  service.next(history, { code: 500, msg: '服务忙' })
  service.next(history, { data: Array.from({ length: 21 }, (_, id) => ({ id, content: `第${id}句` })) })
  await button(page, '选择聊天记录').click()
  await button(page, '重试').click()
  const rows = page.getByRole('dialog').getByRole('checkbox')
  await rows.first().waitFor()
  await rows.evaluateAll((all: HTMLElement[]) => all.slice(1).forEach(row => row.click()))
  await tapFor(rows.first(), '最多选择 20 条')
  await button(page, '关闭').click()
  await button(page, '选择聊天记录').click()
  await page.getByText('已选 0/20').waitFor()
})

test('a fostered copy has a card without a code and no list of fosterers, and without a doll the page closes', async () => {
  const { page, go } = await openApp({
    route: sharePage,
    prepare: async (_, service) => (findAgent(service, 2001)!.publishStatus = 6),
  })
  expect((await savePicture(button(page, '保存长图'))).link).toBe('') // the service makes no link for it
  await button(page, '寄养列表').waitFor({ state: 'detached' })
  await Promise.all([waitForTransient(page, 'body', '缺少娃信息'), go('/pages/world/foster/share/index')])
  await page.getByRole('heading', { name: '月见' }).waitFor()
})

test('a visitor sees the doll, and adopts it after the login', async () => {
  const { page, service } = await openApp({ link: acceptPage, signedIn: false })
  await page.getByRole('heading', { name: '松烟' }).waitFor()
  await tapFor(button(page, '确认领养'), '登录后即可领养')
  await waitForPage(page, 'pages/auth/login/index')
  await signInByEmail(page, service, service.user.email)
  await waitForPage(page, 'homeCom/role-config/index')
})

test('a lost connection is not an expired share; a full home shows the limit', async () => {
  const { page, service, followLink } = await openApp({
    link: acceptPage,
    prepare: page => page.route('**/share/info/*', route => route.abort(), { times: 1 }),
  })
  await button(page, '重试').click()
  service.next('POST /app/foster/bind', { code: 55008, msg: '娃屋住满啦' })
  await button(page, '确认领养').click()
  await button(page.getByRole('dialog'), '取消').click()
  await button(page, '确认领养').click({ trial: true })

  await followLink('/pages/world/foster/accept/index?code=gone')
  await page.getByText('该寄养分享不存在或已失效').waitFor()
})
