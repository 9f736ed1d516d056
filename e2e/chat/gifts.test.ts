import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { chatsOf } from '../../service/chat/history'
import { openChat, press } from './support'

async function openSheet(page: Page, item: string) {
  await page.getByRole('button', { name: '更多' }).click()
  await page.locator('.plus-panel').getByText(item, { exact: true }).click()
}
const answers = (page: Page) => page.locator('.assistant p.text').allTextContents()

test('the doll replies to every gift, and the history shows them all', async () => {
  // Muted, because six spoken replies would be slow.
  const { page, service } = await openChat([], { storage: { chatPrefMuteSound: true } })
  const cards = page.locator('.plus-card')
  const read = () =>
    cards.evaluateAll(all => all.map(card => (card as HTMLElement).innerText.replace(/\n+/g, ' / ')))
  /** Icon, title and description. */
  const chosen: string[][] = []
  for (const item of ['转账', '红包', '请客', '发位置', '邀请', '约定']) {
    await openSheet(page, item)
    const options = page.locator('.options button')
    if (!/转账|红包/.test(item)) {
      await options.nth(1).click()
      chosen.push((await options.nth(1).innerText()).split(/\n+/))
    }
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^(确认转账|塞进红包|发送)$/ })
      .dblclick() // a double click sends one gift
    await page.locator('.modal-sheet').waitFor({ state: 'detached' })
  }
  const [treat, place, [icon, ...invitation], [seal, ...promise]] = chosen
  const expected = [
    expect.stringMatching(/^¥52.00 \/ 请你喝奶茶 \/ 已收下 · \d+:\d\d$/),
    '¥8.88 / 恭喜发财，今天也要开心 / 普通红包 · ¥8.88 / TA 点开了 · 领到 ¥8.88',
    [...treat, '请客 · 我先替你点好了'].join(' / '),
    place.join(' / '),
    expect.stringMatching(
      new RegExp([`^${icon}`, '邀请', ...invitation, 'TA 接受了 · \\d+:\\d\\d$'].join(' / ')),
    ),
    [seal, '约定', ...promise, 'TA 会记得这个约定'].join(' / '),
  ]
  await expect.poll(read).toEqual(expected)
  await expect.poll(async () => (await answers(page)).length, { timeout: 20_000 }).toBe(6)
  expect((await answers(page)).join()).not.toMatch(/[[\]]|PLUS_CARD/)

  await expect.poll(() => chatsOf(service).sessions[0].rows.filter(row => row.chatType === 1).length).toBe(6)
  await page.reload()
  // In the order in which they were sent to the service.
  await expect.poll(read).toEqual(expect.arrayContaining(expected))
})

test('a gift is given even if the user leaves at once', async () => {
  const { page, service } = await openChat()
  await openSheet(page, '红包')
  await page.getByRole('button', { name: '塞进红包' }).click()
  await page.locator('.plus-card').waitFor()
  await page.goBack()
  await expect.poll(() => chatsOf(service).sessions[0]?.rows).toHaveLength(2)
  await page.goForward()
  await page.getByText('TA 点开了').waitFor()
})

test('a declined transfer is returned, and a deleted card stays deleted', async () => {
  const { page, service } = await openChat([], { agentId: '2004' })
  await openSheet(page, '转账')
  const amount = page.locator('.amount input')
  await amount.fill('')
  await amount.pressSequentially('0520.509')
  expect(await amount.inputValue()).toBe('520.50')
  await page.getByRole('button', { name: '确认转账' }).click()
  await page.locator('.plus-card.back').getByText('金额已原路退回').waitFor()
  await expect.poll(async () => (await answers(page)).length).toBe(1)

  await expect.poll(() => chatsOf(service).sessions[0]?.rows[0].content).toContain('520.50')
  await press(page, page.locator('.plus-card'))
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '删除(1)' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await page.getByText('已删除').waitFor()
  expect(chatsOf(service).sessions[0].rows.map(({ chatType }) => chatType)).not.toContain(1)
})
