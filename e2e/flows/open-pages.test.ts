import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { bodiesOf, button, dialog, openApp, setHidden, skipTime, topPage, waitForPage } from '../support'

const form = 'pages/world/vault/item-form/index'
const nameField = (page: Page) => topPage(page).getByRole('textbox').first()
const openPages = (page: Page) => page.evaluate(() => history.state.pages)

test('neither the tab bar of another page nor back closes unsaved work without a question', async () => {
  const { page, go } = await openApp({ route: `/${form}` })
  await nameField(page).fill('小月的裙子')
  await go('/pages/world/index/index')
  await waitForPage(page, 'pages/world/index/index')
  await button(topPage(page), '娃屋').click()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  await page.goBack()
  await waitForPage(page, form)
  await page.goBack()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  expect(await nameField(page).inputValue()).toBe('小月的裙子')

  await page.reload()
  await expect.poll(() => nameField(page).inputValue()).toBe('小月的裙子')
  await page.goBack()
  await button(dialog(page, '还有内容没有保存'), '放弃').click()
  await waitForPage(page, 'pages/home/index/index')
  await go(`/${form}`)
  await waitForPage(page, form)
  expect(await nameField(page).inputValue()).toBe('')
})

test('one question names all pages whose unsaved work would be lost', async () => {
  const { page, go } = await openApp({ route: '/homeCom/role-config/index?agentId=2001' })
  await page.getByRole('textbox', { name: '角色介绍' }).fill('怕黑')
  await go(`/${form}`)
  await waitForPage(page, form)
  await nameField(page).fill('小月的裙子')
  await go('/pages/world/index/index')
  await waitForPage(page, 'pages/world/index/index')
  await button(topPage(page), '娃屋').click()
  await dialog(page, '还有内容没有保存').getByText('「角色配置 · 娃物详情」').waitFor()
})

test('while a page saves, back does not leave it and the on-screen keyboard is closed', async () => {
  const { page, service } = await openApp({ route: `/${form}` })
  await nameField(page).fill('小月的裙子')
  service.next('POST /vault/items', { delay: 2000 })
  await button(topPage(page), '保存').dispatchEvent('click') // leaves the focus in the field, as an iPhone does
  await page.getByText('保存中').waitFor()
  expect(await nameField(page).evaluate(field => field === document.activeElement)).toBe(false)
  await page.goBack()
  await page.keyboard.press('Escape')
  await waitForPage(page, form)
  await waitForPage(page, 'pages/home/index/index')
  expect(bodiesOf(service, 'POST /vault/items')).toHaveLength(1)
})

test('a question shows only on the page that asked it', async () => {
  const { page, go } = await openApp({ route: `/${form}` })
  await nameField(page).fill('小月的裙子')
  await page.goBack()
  await dialog(page, '还有内容没有保存').waitFor()
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  await dialog(page, '还有内容没有保存').waitFor({ state: 'detached' })
  await page.goBack()
  await button(dialog(page, '还有内容没有保存'), '继续编辑').click()
  await waitForPage(page, form)
})

test('a record that is open already comes back instead of opening twice', async () => {
  const chat = '/pages/world/chat/index?agentId=2001'
  const { page, go, followLink } = await openApp({ route: chat })
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  await followLink(chat)
  await waitForPage(page, 'pages/world/chat/index')
  await expect.poll(() => openPages(page)).toEqual(['/', chat])
})

test('the next day, the page on screen shows what has changed', async () => {
  const { page, service } = await openApp()
  await page.getByText('1 / 5').waitFor()
  await setHidden(page, true)
  await skipTime(page, 86_400_000)
  allAgents(service).splice(0, 1)
  await setHidden(page, false)
  await page.getByText('1 / 4').waitFor()
})
