/*
 * Checks in a browser when text typed into a form comes back after a reload and when it must not.
 * A table of pages drives one shared test, and a second table seeds stored work in two layouts to
 * see which of them is restored. The other tests cover a second tab, a change of user, a page
 * whose loading fails and a tap on the tab bar. The last two expect a question before typed text
 * is given up.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, dialog, openApp, topPage, waitForPage } from '../support'
import { signInByEmail } from '../support/captcha'

interface Work {
  url: string
  /** Opens the form. */
  open?: (page: Page) => Promise<void>
  /** Its field; the first one unless given. */
  name?: string
}

const works: Work[] = [
  { url: '/pages/world/vault/item-form/index' },
  {
    url: '/pages/world/vault/watch/index',
    open: page => button(page, '新增蹲物').click(),
    name: '名称',
  },
  {
    url: '/pages/world/wacal/index/index',
    open: page => button(page, '记一笔').click(),
  },
  { url: '/diyVudPage/avatar/plan-submit' },
  {
    url: '/diyVudPage/avatar/item-submit',
    open: page => button(page, '粘贴新链接').click(),
  },
  {
    url: '/diyVudPage/avatar/plan-detail?id=5001',
    open: page => button(page, '词条有误？ 高度').click(),
    name: '哪里有误：高度',
  },
]

test.each(works)('what is typed on $url outlasts a reload', async ({ url, open, name }) => {
  const { page } = await openApp({ route: url })
  // A locator is looked up anew at each use, so it can be made before `open` has brought the form
  // up, and it still works on the page built by the reload. Without a `name` the query matches
  // text boxes of any name, and `first()` picks one.
  const field = topPage(page).getByRole('textbox', { name }).first()
  await open?.(page)
  await field.fill('https://example.com/小满')
  // `open` is not called again after this, so the page itself has to bring back the opened form
  // along with its text.
  await page.reload()
  await expect.poll(() => field.inputValue()).toBe('https://example.com/小满')
})

const itemForm = '/pages/world/vault/item-form/index'
const typed = { form: { name: '小月的裙子' } }
// The first row keys the work directly by page, with a `base:` twin, and expects an empty field.
// The second nests it under `pages` with `data`, `base` and `sent`, and expects the stored name,
// although its `base` knows no field but `form.name`.
test.each<[string, object, string]>([
  ['drops what is stored in another form', { [itemForm]: typed, [`base:${itemForm}`]: '{}' }, ''],
  [
    'completes a form that has new fields now',
    { pages: { [itemForm]: { data: typed, base: '{"form":{"name":""}}', sent: [] } } },
    '小月的裙子',
  ],
])('an update of the app %s', async (_, stored, name) => {
  const { page } = await openApp({
    route: itemForm,
    phone: 'android', // keeps unsaved work over the end of the app
    storage: { unsavedWork: { user: '1001', ...stored } },
  })
  const field = topPage(page).getByRole('textbox').first()
  await expect.poll(() => field.inputValue()).toBe(name)
  // Whatever became of the seeded entry, newly typed work must still be saved and restored.
  await field.fill('小月的鞋子')
  await page.reload()
  await expect.poll(() => field.inputValue()).toBe('小月的鞋子')
})

test('what is typed in one tab shows neither in another one nor to the next user', async () => {
  const { page, service } = await openApp({ route: '/pages/world/vault/item-form/index' })
  const name = (tab: Page) => topPage(tab).getByRole('textbox').first()
  await name(page).fill('小月的裙子')
  await page.reload()
  await expect.poll(() => name(page).inputValue()).toBe('小月的裙子')

  const other = await page.context().newPage()
  // A new page of the same context shares cookies and localStorage with the first tab, but not
  // sessionStorage.
  await other.goto(page.url())
  await waitForPage(other, 'pages/world/vault/item-form/index')
  expect(await name(other).inputValue()).toBe('')

  await other.evaluate(() => void (location.hash = '/pages/world/user/index'))
  await button(other, '设置').click()
  await button(other, '退出登录').click()
  await signInByEmail(other, service, 'minor@quenvale.test')
  await waitForPage(other, 'pages/home/index/index')
  // This tab was filled in by the former user. The sign-in happened in the other tab, so only the
  // reload shows whether the text is withheld here.
  await page.reload()
  await waitForPage(page, 'pages/world/vault/item-form/index')
  expect(await name(page).inputValue()).toBe('')
})

test('after a reload, a page that fails to load asks before it drops what was typed', async () => {
  const { page, service } = await openApp({ route: '/pages/world/vault/item-form/index?id=8001' })
  const field = topPage(page).getByRole('textbox').first()
  await field.fill('小月的裙子')
  // Queued after the first load, so that the failure meets the request made by the reload.
  service.next('GET /vault/items/{id}', { code: 500 })
  await page.reload()
  await button(topPage(page), '重试').waitFor()
  // The page shows a retry button at this point. The restored text must count as unsaved all the
  // same, and must survive until a later load succeeds.
  await page.goBack()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  await button(topPage(page), '重试').click()
  await expect.poll(() => field.inputValue()).toBe('小月的裙子')
})

test('a page with typed text asks before a tap on the tab bar closes it', async () => {
  const { page } = await openApp({ route: '/pages/world/murmur/index' })
  await button(page, '跳过').click()
  await button(page, '评论').first().click()
  await page.getByRole('textbox').fill('别站太久')
  await topPage(page).getByRole('tab', { selected: true }).focus()
  const home = topPage(page).getByRole('navigation').getByRole('button').first()
  // The same tap is made twice: 继续编辑 must keep the page open with its text, so that the question
  // comes up again, and 放弃 then lets the tap lead home.
  await home.click()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  await home.click()
  await button(dialog(page, '还有内容没有保存'), '放弃').click()
  await waitForPage(page, 'pages/home/index/index')
})
