/*
 * Exercises the home page with its deck of dolls: swiping, pinning, deleting, the drawer, the
 * growth card, the tour and the order in which start-up layers appear. Most tests go through
 * `openHome`, which waits for the deck and adds touch gestures, then compare the name and the
 * "position / total" text on screen with the service's own data. Slow or failing answers are
 * produced by queued replies, by routes that are held open, or by a fake clock. Several checks
 * poll, because the deck changes after an answer arrives.
 */
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { appConfigOf } from '../../service/routes/user'
import { pinsOf } from '../../service/routes/pin'
import { fingerOn, openApp, waitForPage } from '../support'

/**
 * Builds gestures from single touch events. Start, moves and end share one `touch` sender, so a
 * gesture must finish before the next begins.
 */
async function finger(page: Page) {
  const touch = await fingerOn(page)
  const move = (x: number, y: number) => touch('touchMove', { x, y })
  return {
    async drag(x: number, y: number, toX: number, toY = y) {
      await touch('touchStart', { x, y })
      // Three moves at 30, 60 and 100 percent of the way make this a drag rather than a jump;
      // without `toY` it stays horizontal.
      for (const part of [0.3, 0.6, 1]) await move(x + (toX - x) * part, y + (toY - y) * part)
      await touch('touchEnd')
    },
    /** Long-presses the portrait, then releases on an option or outside the menu. */
    async hold(option?: string) {
      await touch('touchStart', { x: 190, y: 420 })
      const menu = page.getByRole('menu')
      await menu.waitFor()
      // The exact match keeps 置顶 from also matching 取消置顶. Without an option or a box for it, the
      // finger moves to (190, 500), outside the menu.
      const box = option && (await menu.getByText(option, { exact: true }).boundingBox())
      if (box) await move(box.x + box.width / 2, box.y + box.height / 2)
      else await move(190, 500)
      await touch('touchEnd')
      await menu.waitFor({ state: 'detached' })
    },
  }
}

const place = (page: Page) => page.locator('.switcher span').textContent()
const name = (page: Page) => page.locator('.home h1 .name').textContent()

/**
 * Takes the same options as `openApp`. Waiting for the switcher first means that `name` and
 * `place` have a deck to read.
 */
async function openHome(...options: Parameters<typeof openApp>) {
  const app = await openApp(...options)
  await app.page.locator('.switcher').waitFor()
  return { ...app, touch: await finger(app.page) }
}

test('swipes wrap around the deck, and a pin moves the current doll to the front', async () => {
  const { page, service, touch } = await openHome()
  expect([await name(page), await place(page)]).toEqual(['月见', '1 / 5'])
  await touch.drag(250, 400, 100)
  await page.getByText('我的', { exact: true }).click()
  await page.getByText('编辑资料').waitFor()
  // The click is repeated until the deck is back, since a single one could fall into the time when
  // taps are ignored.
  await expect
    .poll(async () => {
      await page.getByText('娃屋', { exact: true }).click() // the bar ignores taps for a moment after a change
      return page.locator('.switcher').count()
    })
    .toBe(1)
  // The trip to the other tab must not reset the deck to its first doll.
  expect([await name(page), await place(page)]).toEqual(['夜行灯', '2 / 5'])
  await touch.drag(100, 400, 250)
  await touch.drag(100, 400, 250)
  // From 2 / 5 the first swipe back gives 1 / 5, and the second wraps to 5 / 5.
  expect(await place(page)).toBe('5 / 5')

  await touch.drag(100, 400, 250)
  expect([await name(page), await place(page)]).toEqual(['绯', '4 / 5'])
  // Releasing outside the menu closes it and changes nothing.
  await touch.hold()
  expect(await place(page)).toBe('4 / 5')
  await touch.hold('置顶')
  await expect.poll(() => place(page)).toBe('1 / 5')
  expect(await name(page)).toBe('绯')
  // 2001 was pinned from the start; the newest pin goes before it.
  await expect.poll(() => pinsOf(service).home_agent).toEqual(['2004', '2001'])

  // A refused unpinning must leave both the doll and its place as they were.
  service.next('PUT /app/pin', { code: 500, msg: '服务忙' })
  await touch.hold('取消置顶')
  await page.getByText('置顶失败，请重试').waitFor()
  expect([await name(page), await place(page)]).toEqual(['绯', '1 / 5'])
})

test('a doll is deleted by its full name only, and stays when the service refuses', async () => {
  const { page, service, touch } = await openHome({ route: '/pages/home/index/index?agentId=2002' })
  await touch.hold('删除') // other users have adopted this doll
  expect(await page.getByRole('dialog').count()).toBe(0)

  await touch.drag(250, 400, 100)
  await touch.hold('删除')
  const dialog = page.getByRole('dialog')
  const confirm = dialog.getByRole('button', { name: '确认删除' })
  const field = dialog.getByRole('textbox')
  // The trailing space alone makes the name differ, so the button stays disabled.
  await field.fill('松烟 ')
  await dialog.getByText('名称不一致').waitFor()
  expect(await confirm.isDisabled()).toBe(true)

  await field.fill('松烟')
  // The first attempt is refused. The dialog keeps the typed name, so the second click needs no
  // new input.
  service.next('DELETE /agent/{agentId}', { code: 500, msg: '服务忙' })
  await confirm.click()
  await page.getByText('服务忙').waitFor()
  expect(await field.inputValue()).toBe('松烟')
  await confirm.click()
  await dialog.waitFor({ state: 'detached' })
  // The third of five is gone, and its follower moves up to place 3 of 4.
  expect([await name(page), await place(page)]).toEqual(['绯', '3 / 4'])
  expect(allAgents(service).some(agent => agent.agentId === '2003')).toBe(false)
})

test('on return the deck lacks what was deleted elsewhere, and the doll on screen stays', async () => {
  const { page, service, go } = await openHome({ route: '/pages/home/index/index?agentId=2003' })
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  // Removes the first doll behind the app's back, while another page is open.
  allAgents(service).splice(0, 1)
  await page.goBack()
  // The doll on screen was third of five and is now second of four. Keeping the old index would
  // have shown its neighbour.
  await expect.poll(() => place(page)).toBe('2 / 4')
  expect(await name(page)).toBe('松烟')
})

test('a right click and the context menu key offer the long press options; a name is typed as it is shown', async () => {
  const { page } = await openHome({
    route: '/pages/home/index/index?agentId=2003',
    // The stored name has two spaces, which the browser shows as one. The deletion further down
    // types a single space and must still be accepted.
    prepare: async (_, service) =>
      (allAgents(service).find(({ agentId }) => agentId === '2003')!.agentName = '松  烟'),
  })
  await page.mouse.click(100, 400, { button: 'right' })
  await page.getByRole('button', { name: '置顶', exact: true }).click()
  await expect.poll(() => place(page)).toBe('1 / 5')
  // The options opened by a right click are a dialog too; it has to be gone before the key opens
  // them again.
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await page.keyboard.press('ContextMenu')
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('textbox').fill('松 烟')
  await page.getByRole('button', { name: '确认删除' }).click()
  await expect.poll(() => place(page)).toBe('1 / 4')
})

test('the doll limit is still explained after a change of tab', async () => {
  const { page, service } = await openHome()
  await page.getByRole('button', { name: '我的' }).click()
  await page.getByText('编辑资料').waitFor()
  // Two full quotas are queued, so a second request would also be told that 5 of 5 are used.
  for (let i = 0; i < 2; i++) service.next('GET /agent/quota', { data: { limit: 5, used: 5, member: true } })
  let isAsked = false
  // `finished()` gives null when the body has arrived whole, and the negation turns that into
  // true. The test goes on once the page has its answer, not merely its request.
  void page.waitForResponse('**/agent/quota').then(async response => (isAsked = !(await response.finished())))
  // The bar ignores taps for a moment after a change.
  await expect
    .poll(() =>
      page
        .getByRole('button', { name: '娃屋' })
        .click()
        .then(() => isAsked),
    )
    .toBe(true)
  await page.getByRole('button', { name: '新娃到家' }).click()
  await page.getByRole('dialog').waitFor()
  // No text field means that the dialog explains the limit instead of asking for a new doll's
  // details.
  expect(await page.getByRole('textbox').count()).toBe(0)
})

test('a late welcome word is not shown under another doll', async () => {
  let late: Route | undefined
  const { page, touch } = await openHome({
    // The handler keeps the route without answering, so the welcome request for 2001 hangs until
    // the test fulfils it.
    prepare: page => page.route('**/agent/2001/welcome*', route => void (late = route)),
  })
  await expect.poll(() => late).toBeTruthy()
  await touch.drag(250, 400, 100)
  const word = page.locator('.welcome')
  // The second doll's own word must be on screen first, or the late one would have nothing to
  // overwrite.
  await expect.poll(() => word.textContent()).not.toBe('')
  const own = await word.textContent()
  await late!.fulfill({ json: { code: 0, data: '我是月见' } })
  // One animation frame gives the page a chance to draw the late answer, if it wrongly took it.
  await page.evaluate(() => new Promise(requestAnimationFrame))
  expect(await word.textContent()).toBe(own)
})

test('a new device sees the introduction, then the update, then the invitation', async () => {
  const { page, service } = await openApp({ signedIn: false })
  appConfigOf(service).appUpdate = { hasUpdate: true, latestVersion: '9.0' }
  Object.assign(appConfigOf(service).pubConfig, {
    newAppUserLoginPopup: { enabled: true, title: '来娃屋坐坐' },
  })
  // Emptying the log makes the version check counted below belong to the coming reload.
  service.log.length = 0
  await page.reload()
  // Lists the labels of the open dialogs, which shows both that a layer is there and that no other
  // is.
  const layers = () => page.getByRole('dialog').evaluateAll(all => all.map(one => one.ariaLabel))
  const skip = page.getByText('跳过', { exact: true })
  await skip.waitFor()
  // The update check has gone out by now, yet the introduction must remain the one open layer.
  await expect
    .poll(() => service.log.filter(({ route }) => route.includes('version')).length)
    .toBeGreaterThan(0)
  expect(await layers()).toEqual(['Quenvale'])
  await skip.click()
  await page.getByText('发现新版本').waitFor()
  // The invitation is held back until the update dialog is closed.
  expect(await page.getByText('来娃屋坐坐').count()).toBe(0)
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
  await page.getByText('来娃屋坐坐').waitFor()
})

test('the invitation waits three seconds for the update, which then comes after it', async () => {
  let check: Route | undefined
  const { page, service } = await openApp({
    signedIn: false,
    storage: { hasWatchedNewUserOnboarding: true },
    prepare: async page => {
      // The fake clock is installed during preparation, so that the page's own three-second timer
      // runs on it.
      await page.clock.install()
      await page.route('**/app/version/v1/check', route => void (check = route))
    },
  })
  Object.assign(appConfigOf(service).pubConfig, {
    newAppUserLoginPopup: { enabled: true, title: '来娃屋坐坐' },
  })
  // The check must be under way and unanswered before time is moved on.
  await expect.poll(() => check).toBeTruthy()
  await page.clock.runFor(3000)
  const invitation = page.getByRole('dialog').filter({ hasText: '来娃屋坐坐' })
  await invitation.waitFor()
  // The answer comes while the invitation is open; the update is then expected once that has been
  // closed.
  await check!.fulfill({ json: { code: 0, data: { hasUpdate: true, latestVersion: '9.0' } } })
  await invitation.getByRole('button', { name: '关闭' }).click()
  await page.getByText('发现新版本').waitFor()
})

test('the tour plays once by itself for the owner of a first doll', async () => {
  // The stored flag marks the tour as due for user 1001.
  const { page } = await openHome({ storage: { 'homeGuideAutoPending:v1:1001': true } })
  const guide = page.locator('.home-guide')
  // Accepts a total from 10 to 19, so that a step more or less does not break the test.
  await guide.getByText(/^1 \/ 1\d$/).waitFor()
  await guide.getByText('跳过指引').click()
  await page.reload()
  await page.locator('.switcher').waitFor()
  // The flag for a due tour has gone and a seen mark has taken its place, which is why the reload
  // starts no second tour. Sorting makes the comparison independent of storage order.
  expect(
    await page.evaluate(() =>
      Object.keys(localStorage)
        .filter(key => key.includes('Guide'))
        .sort(),
    ),
  ).toEqual(['homeGuideAnchorAt:1001', 'homeGuideSeen:v1:1001'])
  expect(await guide.count()).toBe(0)
})

test('the growth card keeps its dragged position, and a tap opens the growth page', async () => {
  const { page, touch } = await openHome()
  const card = page.locator('.info')
  const { x, y } = (await card.boundingBox())!
  // The target lies far beyond the left edge, so the card has to stop at its margin of 8 pixels.
  await touch.drag(x + 30, y + 20, x - 900, y + 120)
  await expect.poll(async () => Math.round((await card.boundingBox())!.x)).toBe(8) // the drag has ended
  const moved = (await card.boundingBox())!
  await page.reload()
  await card.waitFor()
  const again = (await card.boundingBox())!
  // Positions may differ by fractions of a pixel after the reload, so whole pixels are compared.
  expect([again.x, again.y].map(Math.round)).toEqual([moved.x, moved.y].map(Math.round))
  // A move of 4 pixels still counts as a tap and opens the page instead of shifting the card.
  await touch.drag(again.x + 30, again.y + 20, again.x + 34)
  await page.waitForURL(/growth\/index\/index\?agentId=2001/)
})

test('growth that does not load is no first day, and loads when the page shows again', async () => {
  const { page } = await openHome({
    async prepare(_, service) {
      // One failure is queued for each of the two requests, so the first load fails and the next
      // gets real data.
      for (const route of ['GET /growth/summary', 'GET /growth/badge'] as const)
        service.next(route, { code: 500, msg: '服务忙' })
    },
  })
  const card = page.locator('.info')
  // The card shows the bare check-in label; a count of days here would pass off a failure as real
  // progress.
  await expect.poll(() => card.innerText()).toBe('签到')
  await page.getByRole('button', { name: '群聊' }).click()
  await waitForPage(page, 'pages/world/group-rooms/index')
  await page.goBack()
  await card.getByText('365 天').waitFor()
})

test('in a very low window, no control covers another', async () => {
  const { page } = await openHome({ context: { viewport: { width: 360, height: 320 } } })
  // A trial click does the usual checks, including whether the point is covered by another
  // element, but does not press. A covered control makes it time out.
  for (const name of ['私养', '新娃到家', '下一只娃', '娃音', '娃物库', '签到', '关系图'])
    await page.getByRole('button', { name }).click({ trial: true })
})

test('in the drawer a long press pins a row, and the next tap selects its doll', async () => {
  // The fake clock lets the long press below last two seconds without a real wait.
  const { page, service } = await openHome({ prepare: page => page.clock.install() })
  await page.getByRole('button', { name: '选娃' }).click()
  const rows = page.locator('.doll-row')
  const names = () => rows.locator('strong').allTextContents()
  await expect.poll(async () => (await names()).slice(0, 3)).toEqual(['月见', '夜行灯', '绯'])

  const { x, y } = (await rows.nth(2).boundingBox())!
  const touch = await fingerOn(page)
  await touch('touchStart', { x: x + 150, y: y + 30 })
  // The finger stays down meanwhile, on the third row, which holds 绯.
  await page.clock.runFor(2000)
  await touch('touchEnd')
  await expect.poll(async () => (await names()).slice(0, 3)).toEqual(['绯', '月见', '夜行灯'])
  await expect.poll(() => pinsOf(service).home_agent).toEqual(['2004', '2001'])

  await page.getByPlaceholder('搜索娃的名字').fill('松')
  // This is the first tap after the long press and must not be swallowed as part of it.
  await rows.getByText('松烟').tap()
  await page.locator('.drawer').waitFor({ state: 'detached' })
  // With 绯 pinned to the front, the order is 绯, 月见, 夜行灯, 松烟. The place counts within the whole
  // deck, not within the search result.
  expect([await name(page), await place(page)]).toEqual(['松烟', '4 / 5'])
})
