import { expect, test } from 'vitest'
import { newRoom, roomsOf } from '../../service/group/rooms'
import { openChat } from '../chat/support'
import { addPlay, playUrl } from '../story/reader'
import { button, openApp, topPage, typeComposing, waitForPage, waitForTransient } from '../support'

test('a message includes the word that the keyboard still composes; a text that is too long is reported', async () => {
  const { page } = await openChat()
  const field = page.getByPlaceholder('说点什么')
  const own = () => page.locator('.me .bubble .text').allTextContents()
  await field.tap()
  await typeComposing(page, 'I want to die')
  await button(page, '发送').tap()
  await button(page.getByRole('dialog'), '我知道了').tap()
  await expect.poll(own).toEqual(['I want to die'])

  await field.tap()
  await typeComposing(page, '안녕')
  await page.keyboard.press('Enter') // confirms the word
  expect(await own()).toHaveLength(1)
  await button(page, '发送').tap()
  await expect.poll(own).toEqual(['I want to die', '안녕'])
  expect(await field.inputValue()).toBe('')

  const toast = waitForTransient(page, '.app-toast', '最多 280 字')
  await page.keyboard.insertText('长'.repeat(281))
  await toast
  expect(await field.inputValue()).toHaveLength(280)
})

test('the send key of an Android keyboard sends the word that is still composed', async () => {
  const { page, service } = await openChat([], { phone: 'android' })
  const field = page.getByPlaceholder('说点什么')
  await field.tap()
  await typeComposing(page, 'leave me')
  await page.keyboard.press('Enter')
  await expect.poll(() => service.chat.received.at(-1)?.text).toBe('leave me')
  expect(await field.inputValue()).toBe('')
})

const roomUrl = (id: number) => `/pages/world/group-chat/index?roomId=${id}&sessionId=${id}`

test.each([
  ['doll', '/pages/world/chat/index?agentId=2001', '/pages/world/chat/index?agentId=2002'],
  ['room', roomUrl(4001), roomUrl(4002)],
  ['story', playUrl, '/pages/world/story/play/index?playId=6002'],
])('what is typed for a %s stays in its field until it is sent', async (_, url, otherUrl) => {
  const { page, go } = await openApp({
    route: url,
    storage: { chatPrefSendMode: 'voice' },
    async prepare(page, service) {
      roomsOf(service).rooms.push({ ...newRoom('4002', '夜话', ['2001']), sessionIds: ['4002'] })
      addPlay(service, ['你好'])
      await page.route('**/auto', route => route.abort()) // the dolls of a room do not talk by themselves
    },
  })
  const field = topPage(page).getByRole('textbox')
  const unused = topPage(page).locator('.hold, textarea:placeholder-shown')
  const text = 'I want to die'
  const leave = async () => {
    await page.goBack()
    await waitForPage(page, 'pages/home/index/index')
  }

  await unused.waitFor()
  if (!(await field.count())) await button(page, '改用文字输入').click()
  await field.focus()
  await typeComposing(page, text)
  await leave()
  await go(otherUrl)
  await unused.waitFor()
  await leave()
  await go(url)
  expect(await field.inputValue()).toBe(text)

  const confirm = button(page.getByRole('dialog'), '我知道了')
  await button(topPage(page), '发送').click()
  await confirm.waitFor()
  await page.reload()
  expect(await field.inputValue()).toBe(text)
  await button(topPage(page), '发送').click()
  await confirm.click()
  await topPage(page).getByRole('log').getByText(text).waitFor()
  await leave()
  await go(url)
  await unused.waitFor()
})

// On iOS, only Chinese and Japanese are composed, and a list does not know the pinyin.
test.each([
  ['android', 0],
  ['iphone', 5],
] as const)('while a word is composed on %s, a filtered list has %i rows', async (phone, count) => {
  const { page } = await openApp({ phone })
  await button(page, /^选娃/).tap()
  await page.getByRole('textbox').tap()
  await typeComposing(page, 'yue')
  await expect.poll(() => page.getByRole('dialog').getByRole('listitem').count()).toBe(count)
})

test.each([
  ['/pages/world/wacal/index/index', '记一笔'],
  ['/pages/voiceprint/index?agentId=2001', '编辑'],
])('on %s, a tap beside the form first only hides the keyboard', async (route, name) => {
  const { page } = await openApp({ route })
  await button(page, name).click()
  const form = page.getByRole('dialog')
  const field = form.getByRole('textbox').first()
  await field.fill('下雪了')
  await page.setViewportSize({ width: 390, height: 500 }) // the keyboard
  await expect.poll(() => form.evaluate(element => element.clientHeight)).toBeLessThanOrEqual(500)
  await page.touchscreen.tap(195, 8)
  await page.setViewportSize({ width: 390, height: 844 })
  await expect.poll(() => form.evaluate(element => element.clientHeight)).toBeGreaterThan(500)
  expect(await field.inputValue()).toBe('下雪了')
  await page.touchscreen.tap(195, 8)
  await form.waitFor({ state: 'detached' })
})

test('a window made lower while typing counts as a keyboard only until the field is left', async () => {
  const { page } = await openApp({ route: '/pages/world/wacal/index/index' })
  await button(page, '记一笔').click()
  const form = page.getByRole('dialog')
  await form.getByRole('textbox').fill('下雪了')
  await page.setViewportSize({ width: 390, height: 500 })
  await expect.poll(async () => (await page.touchscreen.tap(195, 8), form.count())).toBe(0)
})

test('a phone field takes full-width digits that a keyboard composes as plain ones, and no twelfth digit', async () => {
  const { page } = await openApp({ route: '/pages/auth/login/index', signedIn: false })
  const field = page.getByPlaceholder('请输入手机号码')
  await field.focus()
  for (const digits of ['１', '１３', '１３８']) await typeComposing(page, digits)
  await page.keyboard.insertText('１３８') // ends the composition
  await page.keyboard.type('001380009')
  await expect.poll(() => field.inputValue()).toBe('13800138000')
  await field.evaluate((input: HTMLInputElement) => input.setSelectionRange(3, 3))
  await page.keyboard.type('7') // pushes no other digit out, and leaves the caret where it is
  await page.keyboard.press('Backspace')
  await expect.poll(() => field.inputValue()).toBe('1300138000')
  await field.fill('')
  await page.keyboard.type('+86 138 0013 8000')
  await expect.poll(() => field.inputValue()).toBe('13800138000')
})

test.each([
  ['/pages/world/story/detail/index?id=5006', '评论', { width: 390, height: 844 }],
  ['/pages/world/story/compose/index', /故事开头/, { width: 320, height: 568 }],
])('on %s, an iPhone’s keyboard leaves the first line of %s in sight', async (route, name, viewport) => {
  const { page } = await openApp({ route, phone: 'iphone', context: { viewport } })
  const field = page.getByRole('textbox', { name })
  await field.focus()
  await page.evaluate(() => {
    Object.defineProperty(visualViewport, 'height', { value: innerHeight * 0.56 })
    visualViewport!.dispatchEvent(new Event('resize'))
  })
  const isInSight = (element: Element) => {
    const { left, top } = element.getBoundingClientRect()
    return document.elementFromPoint(left + 20, top + 14) === element
  }
  await expect.poll(() => field.evaluate(isInSight)).toBe(true)
})
