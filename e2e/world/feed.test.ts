import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { findAgent } from '../../service/agents'
import { approveReview } from '../../service/role/review'
import { socialOf } from '../../service/world/social'
import { allStories } from '../../service/story/stories'
import { button, holdRequests, openApp, tab } from '../support'
import { card, drag, feedRoute, sentTo, swipe, topUrl } from './support'

const dolls = 'GET /agent/word'
const stories = 'GET /app/story/reader/feed'
const titles = async (page: Page) => (await page.locator('.feed-card b').allTextContents()).sort()

async function scrollTo(page: Page, title: string) {
  await expect
    .poll(
      async () => {
        await page
          .locator('.page-scroll')
          .last()
          .evaluate(scroller => scroller.scrollBy(0, 900))
        return card(page, title).count()
      },
      { timeout: 30_000 },
    )
    .toBe(1)
}

test('shows a newly published doll first, pages on after a failure, and never shows a phone number', async () => {
  const { page, service } = await openApp({
    route: feedRoute,
    prepare: async (_, service) => approveReview(service, findAgent(service, 2001)!),
  })
  expect(await page.locator('.feed-card b').first().textContent()).toBe('月见')
  expect(await card(page, 'Selene').textContent()).toContain('未定名')

  service.next(dolls, { code: 500, msg: '世界有点挤' })
  await button(page, '上拉加载更多').dispatchEvent('click')
  await page.getByRole('alert').filter({ hasText: '世界有点挤' }).getByRole('button').click()
  await scrollTo(page, '暖暖')
  expect(
    sentTo(service, dolls)
      .map(query => query.page)
      .slice(0, 4),
  ).toEqual(['1', '2', '2', '3'])
})

test('stories page by themselves, also after the dolls have run out', async () => {
  const { page, service } = await openApp({
    route: feedRoute,
    async prepare(_, service) {
      const [sample] = allStories(service)
      const story = (n: number) => ({
        ...sample,
        id: n,
        title: `剧本${n}`,
        status: 'published',
        authorUserId: 1002,
        updateDate: 1000 - n,
      })
      allStories(service).splice(0, Infinity, ...Array.from({ length: 25 }, (_, n) => story(n + 1)))
      const list = [
        { agentId: 1, agentName: '旧名' },
        { agentId: '' },
        { agentId: 1, agentName: '新名', createdAt: 5000 },
      ]
      service.next(dolls, { data: { list } })
    },
  })
  await card(page, '新名').waitFor()
  await scrollTo(page, '剧本25')
  expect(sentTo(service, dolls)).toHaveLength(1)

  await tab(page, '剧情').click()
  await card(page, '剧本1').waitFor()
  await scrollTo(page, '剧本25')
  await card(page, '剧本25').click()
  await expect.poll(() => topUrl(page)).toBe('/pages/world/story/play/index?storyId=25&cover=photos/snow.svg')
})

test('a drag shows placeholders and changes the channel; a late reply stays out of the new one', async () => {
  const { page, service } = await openApp({
    route: feedRoute,
    async prepare(_, service) {
      Object.assign(socialOf(service), { follows: [], blocks: [{ userId: 1001, targetId: 1002 }] })
    },
  })
  await card(page, '霜序').waitFor()
  expect(await card(page, '樱时').count()).toBe(0)

  const answer = await holdRequests(page, '**/agent/word?*', 1)
  const release = await drag(page, -130, 0)
  await expect.poll(() => page.locator('.peek .feed-skeleton:visible').count()).toBe(6)
  await release()
  await tab(page, '公养', true).waitFor()

  await tab(page, '关注').click()
  await page.getByText('这里还空空的').waitFor()
  const late = page.waitForResponse(/agent\/word\?/)
  answer()
  await (await late).finished()
  expect(await titles(page)).toEqual([])
  expect(sentTo(service, stories).map(query => query.scope)).toEqual(['discover', 'following'])

  await button(page, '去发现页看看').click()
  await card(page, '霜序').waitFor()

  // Without dolls, stories that failed are not an empty feed.
  await card(page, '长安借灯人').waitFor()
  service.next(stories, { code: 500, msg: '服务忙' })
  await tab(page, '关注').click()
  await page.getByRole('alert').getByText('服务忙').waitFor()
})

test('a tag narrows the feed and the search, whose words are remembered', async () => {
  const { page, service } = await openApp({ route: feedRoute })
  await button(page, '更多').click()
  await button(page, '悬疑').click()
  await page.getByRole('button', { name: '悬疑', exact: true, pressed: true }).waitFor()
  await card(page, '红笺').waitFor()

  await tab(page, '剧情').click()
  await button(page, '搜索').click()
  await page.keyboard.press('Enter')
  await page.getByText('请输入搜索内容').waitFor()
  await page.getByRole('textbox').fill(' 夜 ')
  await page.keyboard.press('Enter')
  await expect.poll(() => titles(page)).toEqual(['夜莺', '守夜人'])
  expect(sentTo(service, dolls).at(-1)).toEqual({ page: '1', limit: '20', tag: '悬疑', name: '夜' })

  await page.goBack()
  await tab(page, '发现', true).waitFor()
  await button(page, '搜索').click()
  await button(page, '夜').waitFor()
  await button(page, '删除').click()
  expect(await page.evaluate(() => localStorage.worldSearchHistory)).toBeUndefined()
})

test('starts the search that another page asks for, and retries a failed one', async () => {
  const { page } = await openApp({
    route: `${feedRoute}?keyword=selene`,
    prepare: async (_, service) => service.next(dolls, { status: 502 }),
  })
  await button(page, '重试').click()
  await expect.poll(() => titles(page)).toEqual(['Selene'])
})

test('a visitor gets six dolls, and the login for whatever needs an account', async () => {
  const { page, service } = await openApp({ route: feedRoute, signedIn: false })
  await expect.poll(() => titles(page)).toHaveLength(6)
  expect(await button(page, /全部|上拉加载更多/).count()).toBe(0)

  await swipe(page, 130, 0)
  await page.getByText('是否前往登录').waitFor()
  await button(page, '取消').click()
  await tab(page, '发现', true).waitFor()
  await tab(page, '剧情').click()
  await page.getByText('请先登录').waitFor()
  expect([sentTo(service, dolls), sentTo(service, stories)]).toEqual([[{ page: '1', limit: '6' }], []])

  await page.getByRole('navigation').getByRole('button', { expanded: false }).click()
  await button(page, /^新建剧本/).click()
  await expect.poll(() => topUrl(page)).toBe('/pages/auth/login/index')
})
