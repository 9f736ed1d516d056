import { expect, test } from 'vitest'
import { announcementsOf } from '../../service/calendar/store'
import { vaultOf } from '../../service/vault/store'
import { button, dialog, tapFor, topPage, waitForPage } from '../support'
import { card } from '../vault/support'
import { signUpWithDoll } from './sign-up'

test('a new user’s watched plan enters the vault, shows its deadline at home and in the calendar, and is paid', async () => {
  const { page, scope } = await signUpWithDoll({
    prepare: async (_, service) => (announcementsOf(service).shows = []),
  })
  const top = topPage(page)
  const plan = '樱时'
  const vaultShortcut = button(top, /^娃物库/)
  async function backTo(...routes: string[]) {
    for (const route of routes) {
      await page.goBack()
      await waitForPage(page, route)
    }
  }
  async function chooseStatus(name: string) {
    await button(top, /^(当前)?状态/).click()
    await page.getByRole('menuitemradio', { name }).click()
  }

  await top.getByRole('navigation').getByText('企划').click()
  await page.getByRole('button', { name: plan }).click()
  await tapFor(button(card(page, plan), '蹲物'), '已加入蹲物清单')
  await button(card(page, plan), '已蹲蹲').click()
  await button(card(page, plan), '蹲蹲').click()
  await button(dialog(page, plan), '抢到了').click()
  await button(card(page, plan), '一键入库').click()

  await button(top, '编辑').click()
  await waitForPage(page, 'pages/world/vault/item-form/index')
  await chooseStatus('待补尾')
  await button(dialog(page, '最晚期限'), '完成').click()
  await page.getByRole('switch', { name: '购买' }).click()
  await page.getByRole('textbox', { name: '尾款', exact: true }).fill('680')
  await tapFor(button(top, '保存'), '已保存修改')
  await waitForPage(page, 'pages/world/vault/item/index')

  await backTo('pages/world/vault/watch/index', 'diyVudPage/avatar/plan-preview')
  await button(card(page, plan), '已蹲蹲').waitFor() // still found by its plan after the change of state
  await backTo('pages/avatar/index')
  await top.getByRole('navigation').getByText('娃屋').click()
  await vaultShortcut.getByText('1', { exact: true }).waitFor()
  await top.locator('.calendar.dot').click()
  await button(card(page, plan), '去补尾').waitFor()

  await backTo('pages/home/index/index')
  await vaultShortcut.click()
  await button(page.getByRole('dialog'), '确认').click()
  await button(top, /^待付/).click()
  await button(card(page, plan), '标记已付').click()
  await tapFor(button(dialog(page, '标记已付'), '标记已付'), '已标记为已付')
  await card(page, plan).waitFor({ state: 'detached' })
  expect(vaultOf(scope).items).toMatchObject([
    { name: plan, maker: '白瓷匣', balanceFen: 68000, balancePaid: 1 },
  ])

  // Paying leaves the status to the user, and the reminders follow the status.
  await backTo('pages/world/vault/overview/index', 'pages/home/index/index')
  await top.locator('.calendar.dot').click()
  await button(card(page, plan), '去补尾').click()
  await Promise.all([page.waitForResponse('**/status'), chooseStatus('已拥有')])
  await backTo('pages/world/wacal/index/index')
  await card(page, plan).waitFor({ state: 'detached' })
  await backTo('pages/home/index/index')
  await vaultShortcut.getByText('1', { exact: true }).waitFor({ state: 'detached' })
  await top.locator('.calendar.dot').waitFor({ state: 'detached' })
})
