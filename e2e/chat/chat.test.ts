import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { chatsOf } from '../../service/chat/history'
import { close, drop, risk, say, start, stop } from '../../service/chat/chat'
import { bubbles, conversation, pause, isOnline, openChat, write } from './support'
import { button, fingerOn, openApp, tapFor, waitForTransient } from '../support'
import { signInByEmail } from '../support/captcha'

test('a streamed reply fills one bubble and plays while it arrives', async () => {
  const { page, service } = await openChat([], {
    // Records for each play() whether playback really advanced. As on iOS, only an element loaded in a tap plays.
    prepare: page =>
      page.addInitScript(() => {
        const sounds: string[] = (window.sounds = [])
        const { load, play } = HTMLMediaElement.prototype
        const unlocked = new WeakSet<HTMLMediaElement>()
        HTMLMediaElement.prototype.load = function () {
          if (window.event?.type === 'click') unlocked.add(this)
          load.call(this)
        }
        HTMLMediaElement.prototype.play = function () {
          if (!unlocked.has(this)) return Promise.reject(new DOMException('', 'NotAllowedError'))
          const index = sounds.push('silent') - 1
          this.addEventListener('timeupdate', () => this.currentTime > 0.1 && (sounds[index] = 'audible'))
          return play.call(this)
        }
      }),
  })
  const sounds = () => page.evaluate(() => window.sounds)

  const { held, goOn } = pause()
  service.chat.next('text', start, ...say('你回来啦。'), held, ...say('外面冷吗？'), stop)
  await write(page, '我到家了')
  await expect.poll(() => bubbles(page)).toEqual(['我到家了', '你回来啦。'])
  await expect.poll(sounds).toEqual(['audible'])
  goOn()
  await expect.poll(() => bubbles(page)).toEqual(['我到家了', '你回来啦。外面冷吗？'])
  await expect.poll(sounds).toEqual(['audible', 'audible'])

  // A tap replays the whole reply, a second tap stops it.
  const playing = page.locator('.equaliser')
  await playing.waitFor({ state: 'detached' })
  await page.locator('.play').click()
  await playing.waitFor()
  await page.locator('.play').click()
  await playing.waitFor({ state: 'detached' })
})

test('a withdrawn reply leaves nothing in its replacement', async () => {
  const { page, service } = await openChat()
  const old = [start, ...say('旧的一句。'), risk('regenerated'), ...say('旧的尾巴。')]
  service.chat.next('text', ...old, start, ...say('新的回答。'), stop)
  await write(page, '在吗')
  await expect.poll(() => bubbles(page)).toEqual(['在吗', '新的回答。'])
  await page.locator('.regenerated').waitFor()
})

test.each([true, false])(
  'the scroll position is kept while rows are added above and below (scroll anchoring: %s)',
  async hasAnchoring => {
    const past = [70, 40, 3].map((count, number) =>
      conversation(
        Array.from(
          { length: count },
          (_, index) => `${number}-${index} ` + '话'.repeat(1 + ((index * 7) % 60)),
        ),
        number,
      ),
    )
    const { page, service } = await openChat(past, {
      prepare: page =>
        page.addInitScript(holds => {
          if (holds) return
          const { supports } = CSS
          CSS.supports = (...args: string[]) =>
            args[0] !== 'overflow-anchor' && Reflect.apply(supports, CSS, args)
          addEventListener('DOMContentLoaded', () =>
            document.head.insertAdjacentHTML(
              'beforeend',
              '<style>* { overflow-anchor: none !important }</style>',
            ),
          )
        }, hasAnchoring),
    })
    const row = (text: string) => page.locator('.row').filter({ hasText: RegExp(`^${text} `) })
    const top = (text: string) =>
      row(text).evaluate(element => Math.round(element.getBoundingClientRect().top))
    await expect.poll(() => row('0-69').isVisible()).toBe(true)

    // Scrolling up: each row keeps its position while older rows load.
    for (const [seen, next] of [
      ['0-14', '0-0'],
      ['0-0', '1-20'],
      ['1-0', '2-0'],
    ]) {
      await row(seen).evaluate(element => element.scrollIntoView({ block: 'center' }))
      const before = await top(seen)
      await row(next).waitFor({ state: 'attached' })
      expect(await top(seen)).toBe(before)
    }

    // A growing reply does not scroll the list; the button does.
    const { held, goOn } = pause()
    service.chat.next('text', start, ...say('第一句。'), held, ...say('又说了一句。'.repeat(30)), stop)
    await write(page, '你好')
    await page.getByText('第一句。').waitFor()
    await row('0-50').evaluate(element => element.scrollIntoView({ block: 'start' }))
    await page.locator('.to-latest').waitFor()
    const before = await top('0-50')
    goOn()
    await page.getByText('又说了一句。').waitFor({ state: 'attached' })
    expect(await top('0-50')).toBe(before)
    await page.locator('.to-latest').click()
    await expect.poll(() => page.getByText('又说了一句。').isVisible()).toBe(true)
  },
)

test('a growing reply does not pull the list from under a finger that scrolls up', async () => {
  const { page, service } = await openChat([conversation(Array.from({ length: 20 }, () => '早安'))])
  const { held, goOn } = pause()
  service.chat.next('text', start, ...say('第一句。'), held, ...say('又说了一句。'), stop)
  await write(page, '你好')
  await page.getByText('第一句。').waitFor()
  const distance = () => page.locator('.chat-scroll').evaluate(({ scrollTop }) => -scrollTop)
  const touch = await fingerOn(page)
  await touch('touchStart', { x: 200, y: 300 })
  for (const y of [310, 320, 330]) await touch('touchMove', { x: 200, y })
  await expect.poll(distance).toBeGreaterThan(0)
  const before = await distance()
  goOn()
  await page.getByText('又说了一句。').waitFor()
  expect(await distance()).toBeGreaterThanOrEqual(before)
  await touch('touchEnd')
})

test('pulling down retries a failed history load without repeating the messages of this visit', async () => {
  const { page, service } = await openChat([conversation(['早安'])], {
    prepare: async (_, service) => service.next('GET /agent/{agentId}/sessions', { code: 500 }),
  })
  service.chat.next('text', start, ...say('在呢。'), stop)
  await write(page, '在吗')
  await expect.poll(() => bubbles(page)).toEqual(['在吗', '在呢。'])
  await page.getByRole('textbox').blur()
  const touch = await fingerOn(page)
  await touch('touchStart', { x: 200, y: 300 })
  for (const y of [310, 400, 550]) await touch('touchMove', { x: 200, y })
  await touch('touchEnd')
  await expect.poll(() => bubbles(page)).toEqual(['早安', '在吗', '在呢。'])
})

test('a dropped socket reconnects, and the failed reply can be retried', async () => {
  const { page, service } = await openChat()
  const reconnecting = waitForTransient(page, '.top-bar', '重连中 1/5')
  service.chat.next('text', start, drop)
  await write(page, '你好')
  await expect.poll(() => bubbles(page)).toEqual(['你好', expect.stringContaining('回复失败')])
  await reconnecting
  await isOnline(page)
  await page.getByRole('button', { name: '重试' }).click()
  await expect.poll(() => bubbles(page)).toEqual(['你好', expect.not.stringContaining('回复失败')])
  expect(chatsOf(service).sessions[0].rows.map(({ content }) => content)).toEqual(await bubbles(page))
})

test('an answer that is given while the connection is lost fills its bubble', async () => {
  const { page, service } = await openChat()
  service.chat.next('text', start, ...say('我在。'), drop, ...say('怎么了？'), stop)
  await write(page, '在吗')
  await expect.poll(() => bubbles(page)).toEqual(['在吗', '我在。怎么了？'])
  expect(chatsOf(service).sessions[0].rows).toHaveLength(3)
})

test('a reply that is given after the page was left appears when the user is back', async () => {
  const { page, service } = await openChat()
  const { held, goOn } = pause()
  service.chat.next('text', held, start, ...say('刚在泡茶。'), stop)
  await write(page, '在吗')
  await expect.poll(() => chatsOf(service).sessions[0]?.rows.length).toBe(1)
  await page.goBack()
  await page.locator('.chat-page').waitFor({ state: 'detached' })
  await page.goForward()
  await page.getByText('思考中').waitFor()
  goOn()
  await expect.poll(() => bubbles(page)).toEqual(['在吗', '刚在泡茶。'])
})

test('what was said on another device shows on return, and can be regenerated', async () => {
  const { page, service, go } = await openChat([conversation(['早安', '早'])])
  await page.getByText('早安').waitFor()
  await go('/pages/help/index')
  const other = await openApp({ service, route: '/pages/world/chat/index?agentId=2001' })
  await isOnline(other.page)
  service.chat.next('text', start, ...say('吃了。'), stop)
  await write(other.page, '吃了吗')
  await other.page.getByText('吃了。').waitFor()

  await page.goBack()
  await expect.poll(() => bubbles(page)).toEqual(['早安', '早', '吃了吗', '吃了。'])
  expect(await page.locator('.time').count()).toBe(2)
  await button(page, '重新生成').click()
  await page.getByText('吃了。').waitFor({ state: 'detached' })
  await expect.poll(() => chatsOf(service).sessions[0].rows.length).toBe(2)
})

test('when the login has expired, the chat offers a new one and reconnects', async () => {
  const { page, service } = await openChat()
  service.chat.next('hello', close('登录已过期'))
  service.next('GET /member/usage', { code: 401 })
  await service.chat.play(drop)
  await button(page, '登录').click()
  await signInByEmail(page, service, service.user.email)
  await isOnline(page)
})

test("a trial chat ends with the doll's adoption", async () => {
  const { page, service } = await openApp({
    route: '/pages/world/chat/index?agentId=3003&agentName=雪见&trial=1',
  })
  service.chat.next(
    'text',
    start,
    ...say('再见。'),
    stop,
    { type: 'trial', limit: 30, remaining: 0 },
    close('TRIAL_LIMIT'),
  )
  await page.getByText('试聊 30/30').waitFor()
  await write(page, '你好')
  await page.getByText('试聊已结束').waitFor()
  expect(await page.locator('textarea').isDisabled()).toBe(true)
  await page.getByRole('button', { name: '领养' }).click()
  const name = page.getByLabel('娃的姓名')
  await expect.poll(() => name.inputValue()).toBe('雪见')
  await name.fill('  ')
  await page.getByRole('button', { name: '确认领养' }).click()
  await page.getByText('请输入娃的姓名').waitFor()
  await name.fill('小雪')
  await page.getByRole('button', { name: '确认领养' }).click()
  await page.locator('[data-route="homeCom/role-config/index"]').waitFor()
  expect(allAgents(service).at(-1)).toMatchObject({ agentName: '小雪', oriId: '3003' })
})

test('a message about self-harm opens the care notice and is then sent once', async () => {
  const { page, service } = await openChat([], {
    context: { permissions: ['clipboard-write'], reducedMotion: 'no-preference' },
  })
  await write(page, '我想死')
  await tapFor(page.getByText('12356'), '号码已复制')
  expect(service.chat.received.some(({ text }) => text)).toBe(false)
  await page.getByRole('button', { name: '我知道了' }).press('Enter')
  await page.keyboard.press('Enter') // while the notice fades out
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await expect.poll(() => service.chat.received.filter(({ text }) => text === '我想死').length).toBe(1)
})
