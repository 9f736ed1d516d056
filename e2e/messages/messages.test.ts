import { expect, test } from 'vitest'
import { messagesOf } from '../../service/messages/messages'
import type { UserMessage } from '../../src/api/modules/message'
import { button, expectToast, openApp, requestsTo } from '../support'
import { signInByEmail } from '../support/captcha'

const centre = '/pages/message/index/index'
const notice = { id: 1, type: 2, sourceType: 'notice', noticeId: 9, readStatus: 0, title: '公告' }

const openWith = (messages: UserMessage[], route = centre) =>
  openApp({ route, prepare: async (_, service) => (messagesOf(service).messages = messages) })

test('the centre filters, reads one message and then all', async () => {
  const { page, service } = await openApp({ route: centre })
  const unreadCount = () => messagesOf(service).messages.filter(({ readStatus }) => !readStatus).length
  await button(page, '2 评论').click()
  expect(await page.getByText('关注了你').count()).toBe(0)
  await page.getByText('更早 · 已读').waitFor()
  await page.getByText('那我把窗边的位置也留给你。').click()
  await button(page, '和月见聊聊').waitFor()
  await page.goBack()
  await button(page, '1 评论').waitFor()
  await expect.poll(unreadCount).toBe(2)

  service.next('PUT /user/messages/read-all', { code: 500 })
  await expectToast(page, '操作失败', () => button(page, '全部已读').click())
  await button(page, '全部已读').click()
  await button(page, '已全部已读').waitFor()
  expect(unreadCount()).toBe(0)
})

test('hidden messages count for paging', async () => {
  const { page, service } = await openWith(
    Array.from({ length: 45 }, (_, id) => ({
      id,
      sourceType: id < 43 ? 'agent_like' : 'user_follow',
      content: `消息${id}`,
    })),
  )
  await page.getByText('没有更多了').waitFor()
  expect(await page.getByText(/^消息\d+$/).allTextContents()).toEqual(['消息43', '消息44'])
  expect(requestsTo(service, 'GET /user/messages').map(({ query }) => query.page)).toEqual(['1', '2', '3'])
})

test('a link shows the notice that it names, not the one opened last', async () => {
  const { page, service, followLink } = await openApp({ route: centre })
  await page.getByText('冬日茶话会开始啦').click()
  await page.getByRole('heading', { name: '冬日茶话会，等你入座' }).waitFor()
  await button(page, '去读今天的剧本').click()
  await page.waitForURL(/story\/detail\/index\?id=5005/)

  service.next('GET /user/messages', { code: 500 })
  await followLink('/pages/message/notice/index?id=804')
  await button(page, '重试').click()
  await page.getByText('这里是你和娃的小屋。', { exact: true }).waitFor()
  await followLink('/pages/message/notice/index?id=1')
  await page.getByText('暂无数据').waitFor()
})

test('an announcement opens its page with every parameter', async () => {
  const detailContent = JSON.stringify({
    layout: 'announcement-detail',
    jumpUrl: '/pages/world/chat/index?agentId=2001&agentName=Yue',
  })
  const { page } = await openWith([{ ...notice, noticeId: null, detailContent }])
  await page.getByRole('button', { name: '公告' }).click()
  await button(page, '打开链接').click()
  await page.waitForFunction(() => history.state.pages.at(-1).endsWith('agentId=2001&agentName=Yue'))
})

test('the notice opened last is not shown after the logout, and a link to it offers the login', async () => {
  const { page, service, go, followLink } = await openApp({ route: centre })
  await page.getByText('冬日茶话会开始啦').click()
  await page.getByRole('heading', { name: '冬日茶话会，等你入座' }).waitFor()
  await go('/pages/world/user/index')
  await button(page, '设置').click()
  await button(page, '退出登录').click()
  await page.waitForURL(/login/)
  await followLink('/pages/message/notice/index')
  await page.getByText('暂无数据').waitFor()
  await followLink('/pages/message/notice/index?id=801')
  await button(page, '登录').click()
  await signInByEmail(page, service, service.user.email)
  await page.getByRole('heading', { name: '冬日茶话会，等你入座' }).waitFor()
})

test('markup in a notice runs nothing, and its links leave the app', async () => {
  const detailContent = `<b>粗体</b><img src="x" onerror="window.hacked=1"><script>window.hacked=1</script>
    <iframe srcdoc="x"></iframe><form action="/x"><input></form><label for="app"></label><style>*{display:none}</style>
    <svg onload="window.hacked=1"></svg><a href="javascript:window.hacked=1">坏</a> <a href="https://example.com/a">好</a>`
  const { page, takeProblems } = await openWith([{ ...notice, detailContent }])
  await page.getByRole('button', { name: '公告' }).click()
  await page.evaluate(
    () => (window.quenvaleHost = { openUrl: url => void (document.body.dataset.opened = url) }),
  )
  await expectToast(page, '链接暂时无法打开', () => page.getByText('坏', { exact: true }).click())
  await page.getByRole('link', { name: '好' }).click()
  expect(
    await page.locator('.notice-markup *').evaluateAll(all => all.map(({ localName }) => localName)),
  ).toEqual(['b', 'img', 'a', 'a'])
  expect(await page.evaluate(() => ['hacked' in window, document.body.dataset.opened])).toEqual([
    false,
    'https://example.com/a',
  ])
  takeProblems() // the browser's policy also reports the handlers that the sanitiser removes
})

test('the inbox marks only its own messages, and keeps the one unread that failed', async () => {
  const murmur = {
    type: 1,
    sourceType: 'murmur_reply',
    sourceId: 7001,
    readStatus: 0,
    title: '「月见」回复了你',
  }
  const { page, service } = await openWith(
    [notice, { id: 2, ...murmur }, { id: 3, ...murmur }],
    '/pages/world/murmur/messages/index',
  )
  const unreadRows = page.getByRole('button', { name: /月见.*闭馆前下起了雪.*未读/ })
  await expect.poll(() => unreadRows.count()).toBe(2)
  service.next('PUT /user/messages/{id}/read', { code: 500 })
  await expectToast(page, '操作失败', () => button(page, '全部已读').click())
  await unreadRows.click()
  await page.waitForURL(/murmur\/index/)
  await expect.poll(() => messagesOf(service).messages.map(({ readStatus }) => readStatus)).toEqual([0, 1, 1])
})
