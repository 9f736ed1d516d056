import { readFile } from 'node:fs/promises'
import jsQR from 'jsqr'
import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { announcementsOf, calendarOf } from '../../service/calendar/store'
import { dayFromNow } from '../../service/dates'
import {
  bodiesOf,
  button,
  chooseFiles,
  dialog,
  expectToast,
  hold,
  holdRequests,
  openApp,
  requestsTo,
  tapFor,
  topPage,
  waitForPage,
} from '../support'
import type { AppOptions } from '../support/app'
import { signInByEmail } from '../support/captcha'
import { pictureFile } from '../support/pictures'
import { card, cardNames } from '../vault/support'

const openCalendar = (query = '', options?: AppOptions) =>
  openApp({ route: `/pages/world/wacal/index/index${query}`, ...options })
const chip = (page: Page, name: string) => button(topPage(page).getByRole('group'), name)
const addButton = (page: Page, name: string) => button(page.locator('.day-panel'), name)
const day = (page: Page, label: string) => page.getByRole('button', { name: new RegExp(`^${label} `) })

async function chooseFromMenu(page: Page, entry: string) {
  await button(page, '更多').click()
  await page.getByRole('menuitem', { name: entry }).click()
}

test('the agenda joins the vault, shows, notes, to-dos and moods, and the filters narrow it', async () => {
  const { page, service } = await openCalendar()
  const rows = () => cardNames(page)
  await expect
    .poll(rows)
    .toEqual(expect.arrayContaining(['约雪景外拍', '夜行灯 · 开心', '薄巧娃衣', '珍珠白礼鞋', '锦官娃市']))
  expect(await card(page, '给月见改裙摆').count()).toBe(1)
  expect(await card(page, '约雪景外拍').innerText()).toContain('已逾期')
  expect(await card(page, '望舒 · 眠眼').count()).toBe(0) // an overdue vault item

  await chip(page, '待办').click()
  expect(await rows()).toEqual(expect.arrayContaining(['给月见改裙摆', '珍珠白礼鞋']))
  await chip(page, '娃展').click()
  expect(await rows()).toEqual(['冬日娃展', '冬日娃展', '人形茶会', '锦官娃市'])
  await button(page, '近一个月').click()
  await page.getByRole('menuitemradio', { name: '全部' }).click()
  await card(page, '春日人形祭').waitFor()
  expect(requestsTo(service, 'GET /wacal/upcoming').at(-1)?.query).toEqual({ limit: '200' })

  await button(page, '选择城市').click()
  await button(dialog(page, '选择城市'), '广州').click()
  expect(await rows()).toEqual(['春日人形祭'])
  await page.reload()
  await card(page, '春日人形祭').waitFor()
  expect(await card(page, '冬日娃展').count()).toBe(0)

  await chip(page, '娃展').click()
  await chooseFromMenu(page, '娃历设置')
  await page.getByRole('switch', { name: '展示娃展' }).click()
  await button(dialog(page, '娃历设置'), '完成').click()
  expect([await chip(page, '娃展').count(), await card(page, '春日人形祭').count()]).toEqual([0, 0])
  await button(card(page, '珍珠白礼鞋'), '去补邮').click()
  await page.waitForURL(/vault\/item\/index\?id=\d+/)
})

test('the grid shows holidays, drops a late month, and remembers the week view', async () => {
  const { page, service } = await openCalendar('?sel=2024-10-02', {
    async prepare(_, service) {
      announcementsOf(service).holidays = { '2024-10-02': { rest: true, name: '国庆假期' } }
      calendarOf(service).notes = ['2024-10-02', '2024-11-05', '2024-12-05'].map((date, id) => ({
        id,
        date,
        content: date,
      }))
    },
  })
  await button(page, '10月2日 · 周三, 国庆假期, 休, 笔记').waitFor()
  expect(await cardNames(page)).toEqual(['2024-10-02'])

  const release = await holdRequests(page, '**/wacal/month?ym=2024-11')
  await button(page, '向后翻').click()
  await button(page, '向后翻').click()
  await button(page, /^12月5日.*笔记$/).waitFor()
  const lateResponse = page.waitForResponse('**/wacal/month?ym=2024-11')
  release()
  await (await lateResponse).finished()
  await day(page, '12月5日').click()
  expect(await cardNames(page)).toEqual(['2024-12-05'])

  service.next('GET /wacal/month', { code: 500 })
  await button(page, '向前翻').click()
  await day(page, '11月5日').click()
  await button(page, '重试').click()
  await card(page, '2024-11-05').waitFor()

  await chooseFromMenu(page, '娃历设置')
  await page.getByRole('radio', { name: '周娃历' }).click()
  await page.getByText('11 月 3–9 日').waitFor()
  await page.reload()
  await page.getByRole('heading', { name: '10 月 1–5 日' }).waitFor()
})

test('a note is written above the keyboard, survives a failed save, and is deleted by a long press', async () => {
  const { page, service } = await openCalendar('?sel=2025-03-05')
  const sheet = dialog(page, '记一笔 · 3月5日 · 周三')
  const save = button(sheet, '保存到这天')
  await addButton(page, '记一笔').click()
  await sheet.getByRole('textbox').fill('  ')
  expect(await save.isDisabled()).toBe(true)
  await sheet.getByRole('textbox').fill(' 换了新裙子 ')
  await button(sheet, '月见').click()

  await page.evaluate(() => {
    Object.defineProperty(visualViewport, 'height', { value: 500 })
    visualViewport!.dispatchEvent(new Event('resize'))
  })
  await expect.poll(() => save.evaluate(element => element.getBoundingClientRect().bottom)).toBeLessThan(500)

  service.next('POST /wacal/notes', { code: 500 })
  await tapFor(save, '保存失败')
  await save.dblclick()
  const note = card(page, '换了新裙子')
  await note.getByText('笔记 · 月见').waitFor()
  const body = { date: '2025-03-05', content: '换了新裙子', dollId: 8001 }
  expect(bodiesOf(service, 'POST /wacal/notes')).toEqual([body, body])

  await hold(note, page.getByText('确定删除这条笔记吗？'))
  await button(page, '删除').click()
  await page.getByText('这天还没有记录').waitFor()
})

test('a note is saved although the month cannot be read', async () => {
  const { page, service } = await openCalendar('?sel=2025-03-05')
  await page.getByText('这天还没有记录').waitFor()
  await addButton(page, '记一笔').click()
  await page.getByRole('textbox').fill('换了新裙子')
  for (const _ of ['before', 'after']) service.next('GET /wacal/month', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '保存到这天'), '加载失败')
  expect(bodiesOf(service, 'POST /wacal/notes')).toHaveLength(1)
})

test('a to-do is added, archived when done, and restored', async () => {
  const { page, service } = await openCalendar(`?sel=${dayFromNow(4)}`)
  const task = card(page, '补妆')
  await addButton(page, '待办').click()
  await dialog(page, '待办').getByRole('textbox').fill('补妆')
  await button(page, /^截止日期/).click()
  await button(dialog(page, '截止日期'), '完成').click()
  await button(page, '保存').click()
  await task.getByText('还剩 4 天').waitFor()

  service.next('POST /wacal/todos/{id}/done', { code: 500 })
  await tapFor(button(task, '完成'), '操作失败')
  await button(task, '完成').click()
  await task.waitFor({ state: 'detached' })

  await chip(page, '已办').click()
  await expect.poll(() => cardNames(page)).toEqual(['补妆', '给假发做护理'])
  expect(await addButton(page, '记一笔').count()).toBe(0)
  await button(task, '撤销').click()
  await task.waitFor({ state: 'detached' })
  await chip(page, '全部').click()
  await button(task, '完成').waitFor()
})

test.each([
  { screen: 'index', action: '完成', route: 'POST /wacal/todos/{id}/done' },
  { screen: 'liked', action: '取消', route: 'DELETE /wacal/shows/{showId}/like' },
] as const)('a double tap on $action spares the row that moves up', async ({ screen, action, route }) => {
  const { page, service } = await openApp({
    route: `/pages/world/wacal/${screen}/index`,
    async prepare(page, service) {
      calendarOf(service).tasks = [1, 2].map(id => ({ id, date: '2020-01-01', content: `待办 ${id}` }))
      calendarOf(service).likedShowIds = [9001, 9002]
      // Stops the clock and the animations, so that the second tap is in time on any machine.
      await page.addInitScript('performance.now = () => 0')
    },
  })
  const buttons = button(topPage(page), action)
  await expect.poll(() => buttons.count()).toBe(2)
  const session = await page.context().newCDPSession(page)
  await session.send('Animation.setPlaybackRate', { playbackRate: 0 })
  const { x, y } = (await buttons.first().boundingBox())!

  await page.touchscreen.tap(x + 20, y + 15)
  await expect.poll(() => buttons.count()).toBe(1)
  await page.touchscreen.tap(x + 20, y + 15)
  await session.send('Animation.setPlaybackRate', { playbackRate: 1 })
  await page.reload()
  await buttons.waitFor()
  expect(requestsTo(service, route)).toHaveLength(1)
})

test('a liked show is marked on all its days, in its details and in the liked list', async () => {
  const { page, service } = await openCalendar()
  const show = card(page, '冬日娃展')
  service.next('POST /wacal/shows/{showId}/like', { code: 500 })
  await tapFor(button(show.first(), '想去'), '操作失败')
  await button(show.first(), '想去').click()
  await expect.poll(() => button(show, '已想去').count()).toBe(2)

  await button(page, '蹲展').click()
  await expect.poll(() => cardNames(page)).toEqual(['冬日娃展', '人形茶会'])
  await show.click()
  await button(topPage(page), '已想去').click()
  await button(topPage(page), '想去').waitFor()
  await page.goBack()
  await expect.poll(() => cardNames(page)).toEqual(['人形茶会'])
  await button(topPage(page), '取消').click()
  await page.getByText('还没有想去的娃展').waitFor()
  await page.goBack()
  await expect.poll(() => button(show, '想去').count()).toBe(2)
})

test('a show signs its pictures at once, opens its links, and tries each link of a map app', async () => {
  const opened: string[] = []
  const { page, service } = await openApp({
    route: '/pages/world/wacal/detail/index?id=9001',
    async prepare(page) {
      await page.exposeFunction('openUrl', (url: string) => {
        opened.push(url.split('?')[0])
        if (!url.startsWith('https:')) throw new Error('no such app')
      })
      await page.addInitScript("window.quenvaleHost = { osName: 'android', openUrl: url => openUrl(url) }")
    },
  })
  await expect.poll(() => topPage(page).locator('img').count()).toBe(3)
  expect(bodiesOf(service, 'POST /wacal/image/sign')).toHaveLength(1)

  await button(page, '详情').click()
  await button(page, '导航').click()
  await tapFor(button(page, '高德地图'), '高德地图未安装或无法打开')
  expect(opened).toEqual(['https://show.example/winter', 'androidamap://viewMap', 'amapuri://route/plan/'])
})

test('an event shows on the day that lists it, whatever its own date', async () => {
  const show = { type: 'show', showId: 1, title: '三天的展', date: '2025-03-05' } as const
  const { page } = await openCalendar('?sel=2025-03-06', {
    prepare: async (_, service) =>
      service.next('GET /wacal/month', { data: { days: { '2025-03-05': [show], '2025-03-06': [show] } } }),
  })
  await expect.poll(() => cardNames(page)).toEqual(['三天的展'])
})

test("the user's own background outlasts a restart, a new one replaces its file, and only the user sees it", async () => {
  const { page, service, go } = await openCalendar()
  const background = () =>
    topPage(page)
      .locator('.calendar')
      .evaluate(({ style }) => style.backgroundImage)
  const pick = () => chooseFiles(button(page, '我的图片'), pictureFile())
  const savedPath = () => page.evaluate(() => JSON.parse(localStorage.qvl_cal_bg_img) as string)
  const savedPaths = () =>
    page.evaluate(async () => {
      const result = <T>(request: IDBRequest<T>) =>
        new Promise<T>(resolve => (request.onsuccess = () => resolve(request.result)))
      const database = await result(indexedDB.open('quenvale-files'))
      return result(database.transaction('files').objectStore('files').getAllKeys())
    })

  await chooseFromMenu(page, '切换背景')
  await pick()
  await expect.poll(background).toContain('blob:')
  const first = await savedPath()
  await page.reload()
  await expect.poll(background).toContain('blob:')

  await chooseFromMenu(page, '切换背景')
  await pick()
  await expect.poll(savedPath).not.toBe(first)
  await expect.poll(savedPaths).toEqual([await savedPath()])

  await button(page, '青苔').click()
  await page.evaluate('IDBObjectStore.prototype.put = function () { this.transaction.abort() }; 0')
  await expectToast(page, '图片保存失败', pick)
  expect(await background()).toContain('gradient')

  await page.reload()
  await chooseFromMenu(page, '切换背景')
  await pick()
  await expect.poll(background).toContain('blob:')
  for (const email of [service.user.email, 'friend@quenvale.test']) {
    await go('/pages/world/user/index')
    await button(page, '设置').click()
    await button(page, '退出登录').click()
    await waitForPage(page, 'pages/auth/login/index')
    await go('/pages/world/wacal/index/index')
    await expect.poll(background).toContain('245, 237, 222')
    await page.goBack()
    await signInByEmail(page, service, email)
    await waitForPage(page, 'pages/home/index/index')
    await go('/pages/world/wacal/index/index')
    await expect.poll(background).toContain(email === service.user.email ? 'blob:' : '245, 237, 222')
  }
  await expect.poll(savedPaths).toEqual([])
})

test('the month is shared as a poster with its link; a failed request closes the sheet', async () => {
  const { page, service } = await openCalendar('?sel=2025-03-05')
  const sheet = dialog(page, '分享娃历')
  service.next('POST /app/share/wacal', { code: 500 })
  await expectToast(page, '操作失败', () => chooseFromMenu(page, '分享娃历'))
  await sheet.waitFor({ state: 'detached' })

  const release = await holdRequests(page, '**/app/share/wacal')
  await chooseFromMenu(page, '分享娃历')
  const preview = sheet.getByRole('img', { name: '分享娃历' })
  const withoutLink = await preview.getAttribute('src')
  release()
  await expect.poll(() => preview.getAttribute('src')).not.toBe(withoutLink)
  const [download] = await Promise.all([page.waitForEvent('download'), button(sheet, '保存长图').click()])
  const { data, width, height } = PNG.sync.read(await readFile(await download.path()))
  expect(jsQR(new Uint8ClampedArray(data), width, height)?.data).toContain('wacal/index/index')
  expect(bodiesOf(service, 'POST /app/share/wacal').at(-1)).toEqual({ yearMonth: '2025-03', theme: 'day' })
})
