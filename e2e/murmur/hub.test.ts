import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { dayFromNow } from '../../service/dates'
import { messagesOf } from '../../service/messages/messages'
import { murmursOf } from '../../service/murmurs/store'
import { storyPlaysOf } from '../../service/story/plays'
import { choosePicture } from '../identity/support'
import { bodiesOf, button, expectToast, fingerOn, hold, openApp } from '../support'
import type { AppOptions } from '../support/app'
import { signInByEmail } from '../support/captcha'

const route = '/pages/world/murmur/index'
const openHub = (options?: AppOptions) =>
  openApp({ route, storage: { 'murmurGuideSeen:v1:1001': true }, ...options })
const selectedTab = (page: Page) =>
  page
    .getByRole('tab', { selected: true })
    .innerText()
    .then(text => text.split(/\s/)[0])
const postWith = (within: Page | Locator, text: string) =>
  within.getByRole('article').filter({ hasText: text })

/** Holds until the menu shows, and returns its options. */
async function openMenu(target: Locator) {
  const page = target.page()
  await hold(target, page.getByRole('menu'))
  return page.getByRole('menuitem').allInnerTexts()
}

const choose = (page: Page, name: string) => page.getByRole('menuitem', { name }).click()

async function swipe(target: Locator, deltaX: number, deltaY = 0) {
  await target.hover() // waits until it stands still
  const box = (await target.boundingBox())!
  const [x, y] = [195, box.y + box.height / 2]
  const finger = await fingerOn(target.page())
  await finger('touchStart', { x, y })
  for (const part of [0.4, 0.7, 1]) await finger('touchMove', { x: x + part * deltaX, y: y + part * deltaY })
  await finger('touchEnd')
}

test('a comment survives a failure, and its reply is merged into the pages already loaded', async () => {
  const { page, service } = await openHub({ prepare: page => page.clock.install() })
  murmursOf(service).replyDelayMs = 0
  const post = postWith(page, '巷口那盏路灯')
  await page.getByRole('article').nth(9).scrollIntoViewIfNeeded()
  await page.getByRole('article').nth(10).waitFor()
  await button(post, '赞').click()
  await button(post, '已赞').waitFor()

  await button(post, '评论').click()
  await page.getByRole('textbox').fill(' 别站太久 ')
  expect(await page.getByRole('navigation').count()).toBe(0)
  service.next('POST /app/murmur/comment', { code: 500, msg: '服务忙' })
  await expectToast(page, '服务忙', () => button(page, '发送').click())
  await page.keyboard.press('Enter')
  await post.getByText('：别站太久').waitFor()
  await expect.poll(() => messagesOf(service).messages[0].title).toHaveProperty('zh', '「夜行灯」回复了你')

  await page.clock.fastForward(12_000)
  const reply = post.getByRole('button', { name: /夜行灯.*回复/ })
  await reply.click()
  await page.getByRole('navigation').waitFor()
  await reply.click()
  await page.getByPlaceholder('回复 夜行灯…').waitFor()
  expect(await page.getByRole('article').count()).toBeGreaterThan(10)
})

test('an old post takes a comment, and one that is gone says so', async () => {
  const { page, service } = await openHub()
  const post = postWith(page, '巷口那盏路灯')
  await button(post, '评论').click()
  const { posts } = murmursOf(service)
  const [old] = posts.splice(1, 1)
  posts.push(...Array.from({ length: 50 }, (_, index) => ({ ...old, id: 7101 + index })), old)
  await page.getByRole('textbox').fill('别站太久')
  await page.keyboard.press('Enter')
  await post.getByText('：别站太久').waitFor()

  posts.pop()
  await page.getByRole('textbox').fill('晚安')
  await expectToast(page, '这条絮语已经不在了', () => page.keyboard.press('Enter'))
})

test('the refresh after a comment brings neither an old nor a deleted post to the top', async () => {
  const { page, service } = await openHub({ prepare: page => page.clock.install() })
  murmursOf(service).replyDelayMs = 0
  const first = page.getByRole('article').first()
  const deleteFirst = async (text: string) => {
    await openMenu(first.getByText(text))
    await choose(page, '删除这条絮语')
    await expectToast(page, '已删除', () => button(page, '确认').click())
  }
  const post = page.getByRole('article').nth(2)
  const content = await post.locator('.content').innerText()
  await button(post, '评论').click()
  await page.getByRole('textbox').fill('好')
  await expectToast(page, '已送达', () => page.keyboard.press('Enter'))
  await page.keyboard.press('Escape')
  await deleteFirst('闭馆前下起了雪')

  await page.route(/murmur\/feed\?page=1/, async request => {
    const response = await request.fetch()
    await deleteFirst('巷口那盏路灯')
    await request.fulfill({ response })
  })
  await page.clock.fastForward(12_000)
  await postWith(page, content)
    .getByRole('button', { name: /回复.*我/ })
    .last()
    .waitFor()
  expect(await first.innerText()).toContain(content)
})

test('the compose bar sits on the keyboard, below the end of the thread', async () => {
  const { page } = await openHub()
  const post = postWith(page, '巷口那盏路灯')
  await button(post, '评论').click()
  await page.evaluate(() => {
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - 340 })
    visualViewport!.dispatchEvent(new Event('resize'))
  })
  const bottomOf = (element: Locator) => element.evaluate(node => node.getBoundingClientRect().bottom)
  await expect.poll(() => bottomOf(page.getByRole('textbox'))).toBe(844 - 340 - 8)
  await expect.poll(() => bottomOf(post)).toBeLessThan(844 - 340 - 52)
})

test('pulling down reloads the feed, and a tab that is entered again starts at its top', async () => {
  const { page, service } = await openHub()
  const first = page.getByText('闭馆前下起了雪')
  await first.waitFor()
  murmursOf(service).posts[1].content = '新的一句'
  await swipe(first, 0, 260)
  await page.getByText('新的一句').waitFor()

  await page.getByRole('article').nth(7).scrollIntoViewIfNeeded()
  await page.getByRole('tab', { name: '剧情' }).click()
  await page.getByRole('tab', { name: '动态' }).click()
  expect((await button(page, '轻触更换封面').boundingBox())?.y).toBe(0)
})

test('a long press regenerates, picks and deletes replies without opening the compose bar', async () => {
  const { page, service } = await openHub()
  const post = postWith(page, '闭馆前下起了雪')
  const reply = post.getByRole('button', { name: /月见.*回复/ })
  expect(await openMenu(reply)).toEqual(['重新生成', '选择历史回复', '删除回复'])
  expect(await page.getByRole('textbox').count()).toBe(0)
  await expectToast(page, 'TA 换了个说法', () => choose(page, '重新生成'))

  await openMenu(reply)
  await choose(page, '选择历史回复')
  await page.getByRole('button', { name: '版本 3 当前' }).waitFor()
  service.next('POST /app/murmur/comment/reply/select', { code: 500, msg: '服务忙' })
  await expectToast(page, '服务忙', () => page.getByRole('button', { name: '版本 1' }).click())
  await page.getByRole('button', { name: '版本 1' }).click()
  await expect.poll(() => reply.innerText()).toContain('路上滑')

  await openMenu(reply)
  await choose(page, '删除回复')
  await button(page, '确认').click()
  await reply.waitFor({ state: 'detached' })
  expect(await openMenu(post.getByText('我到家啦'))).toEqual(['删除评论', '让 TA 回复', '选择历史回复'])
})

test('the last summon of the day adds a post; after it neither summons nor replies are written', async () => {
  const { page, service } = await openHub()
  murmursOf(service).used[dayFromNow(0)] = 9
  const doll = page.getByRole('button', { name: /松烟.*写絮语/ })
  await button(page, '召唤一条絮语').click()
  await doll.click()
  const post = page.getByRole('article').first()
  await expect.poll(() => post.innerText()).toMatch(/松烟\s+刚刚/)

  await button(post, '评论').click()
  await page.getByRole('textbox').fill('好')
  await expectToast(page, 'TA 暂时不会回应', () => page.keyboard.press('Enter'))
  await button(page, '召唤一条絮语').click()
  await page.getByText('今日剩余 0/10 次').waitFor()
  await expectToast(page, '开通会员每天可以召唤更多', () => doll.click())
  expect(bodiesOf(service, 'POST /app/murmur/generate/{agentId}')).toHaveLength(1)
})

test('a feed that is switched off leaves two tabs and a guide of two steps, and can come back', async () => {
  const { page, service } = await openApp({
    route,
    prepare: async (_, service) => (murmursOf(service).feedEnabled = false),
  })
  await page.getByRole('dialog', { name: '和娃的对话' }).getByText('1 / 2').waitFor()
  await page.keyboard.press('Escape')
  await expect
    .poll(() => page.getByRole('tab').allTextContents())
    .toMatchObject([/对话\s+1/, /剧情/].map(text => expect.stringMatching(text)))

  murmursOf(service).feedEnabled = true
  await page.reload()
  await page.getByRole('tab', { name: '动态' }).waitFor()
  expect(await selectedTab(page)).toBe('对话')
  await page.getByRole('button', { name: /月见/ }).click()
  await page.waitForURL(/chat\/index\?agentId=2001/)
})

test('a swipe changes the tab, opens a row or closes it, and a play is deleted after a confirmation', async () => {
  const { page, service } = await openHub()
  await swipe(page.getByText('闭馆前下起了雪'), -50)
  await swipe(page.getByText('闭馆前下起了雪'), -70, 10)
  await expect.poll(() => selectedTab(page)).toBe('对话')
  await swipe(page.getByText('快把手伸过来'), -70)
  const [play, other] = [page.getByRole('button', { name: '寄存一杯咖啡' }), page.getByText('已读完')]
  await swipe(play, -70)
  await swipe(other, 100) // only closes the open row
  await expect.poll(async () => (await play.boundingBox())?.x).toBe(0)
  await swipe(play, -70)
  await button(page, '删除').first().click()
  await button(page.getByRole('dialog').or(page.getByRole('alertdialog')), '删除').click()
  await play.waitFor({ state: 'detached' })
  expect([await selectedTab(page), storyPlaysOf(service).plays.length]).toEqual(['剧情', 2])
})

test('a play that was read to its end says so on return', async () => {
  const { page, service } = await openHub({ route: `${route}?tab=story` })
  await page.getByRole('button', { name: '寄存一杯咖啡' }).click()
  await page.waitForURL(/story\/play/)
  for (const play of storyPlaysOf(service).plays) play.status = 'finished'
  await page.goBack()
  await page.getByRole('button', { name: /寄存一杯咖啡.*已读完/ }).waitFor()
})

test('the cover expands, takes a picture and returns to the default', async () => {
  const { page, service } = await openHub()
  await button(page, '1 条新消息').waitFor()
  await button(page, '轻触更换封面').click({ position: { x: 60, y: 120 } })
  await expect.poll(async () => (await button(page, '轻触更换封面').boundingBox())?.height).toBe(422)
  service.next('POST /user/image', { data: '' })
  await expectToast(page, '背景上传失败', () => choosePicture(button(page, '背景')))
  await expectToast(page, '背景设置成功', () => choosePicture(button(page, '背景')))
  expect(service.user.murmurBackgroundUrl).toMatch(/^user\//)

  await button(page, '背景').click()
  await button(page, '恢复默认背景').click()
  await expectToast(page, '背景已清空', () => button(page, '确认').click())
})

test('reading clears the dots of the bottom bar, even if a count arrives late', async () => {
  const { page } = await openHub({
    prepare: async (_, service) => service.next('GET /app/murmur/unread-count', { data: 2, delay: 800 }),
  })
  await page.waitForResponse(/murmur\/unread-count/)
  await button(page, '1 条新消息').click()
  await button(page, '全部已读').click()
  await button(page, '已全部已读').waitFor()
  await page.goBack()
  await button(page, '1 条新消息').waitFor({ state: 'detached' })
  expect(await button(page.getByRole('navigation'), '絮语').locator('i').count()).toBe(0)
})

test('a doll’s timeline likes and deletes, and leads to the chat', async () => {
  const { page } = await openHub()
  await postWith(page, '闭馆前下起了雪').getByRole('button').first().click()
  await page.getByText('絮语 6 条 · 到家 41 天').waitFor()
  const post = postWith(page.locator('.timeline'), '银杏叶')
  await button(post, '赞 1').click()
  await button(post, '赞 0').waitFor()
  expect(await openMenu(post.getByText('银杏叶'))).toEqual(['删除这条絮语'])
  await choose(page, '删除这条絮语')
  await button(page, '确认').click()
  await post.waitFor({ state: 'detached' })
  await button(page, '和月见聊聊').click()
  await page.waitForURL(/chat\/index\?agentId=2001/)
})

test('a visitor is told to log in where the dolls would be, and sees them after the login', async () => {
  const { page, service } = await openHub({ signedIn: false })
  await page.getByRole('tab', { name: '对话' }).click()
  await button(page, '登录').waitFor()
  await page.getByRole('tab', { name: '动态' }).click()
  await button(page, '召唤一条絮语').last().click()
  await signInByEmail(page, service, service.user.email)
  await page.getByRole('dialog').getByText('月见').waitFor()
})
