/*
 * Tests the list of group chats: creating a room from chosen dolls, renaming, pinning and
 * disbanding it, and the limits on dolls and rooms. The tests act through the page and use
 * `roomsOf(service)` to prepare a state or to compare the outcome. The last one opens a link to a
 * room instead and looks at its heading.
 */
import { expect, test } from 'vitest'
import { allAgents, newAgent } from '../../service/agents'
import { newRoom, roomsOf } from '../../service/group/rooms'
import { sampleUserId } from '../../service/state'
import { bodiesOf, button, openApp, tapFor, topPage, waitForPage } from '../support'

test('a room is created once despite a failed session, then renamed, pinned and disbanded', async () => {
  const { page, service } = await openApp({ route: '/pages/world/group-rooms/index' })
  await button(page, '发起群聊').click()
  const dolls = page.getByRole('checkbox')
  await dolls.nth(1).click()
  // The owner counts as a member: one chosen doll makes two people, so one more is needed, and two
  // dolls make the 3 人 on the button.
  expect(await button(page, '请再选 1 位娃娃').isDisabled()).toBe(true)
  await dolls.nth(0).click()
  // Only the session fails, after the room has been created. The second tap must go on with that
  // room, hence the single request for rooms below.
  service.next('POST /app/group-chat/sessions', { code: 500, msg: '服务忙' })
  await tapFor(button(page, '发起群聊 · 3 人'), '服务忙')
  await button(page, '发起群聊 · 3 人').click()
  await page.getByText(/主人发起了群聊，喊来了 夜行灯、月见/).waitFor()
  expect(bodiesOf(service, 'POST /app/group-chat/rooms')).toHaveLength(1)

  await button(topPage(page), '返回').click()
  await waitForPage(page, 'pages/world/group-rooms/index')
  await page.getByText('2/3 个群聊').waitFor()
  const cards = page.getByRole('article')
  await button(cards.last(), '重命名').click()
  await page.getByRole('textbox').press('Enter') // an unchanged name
  // The text box is looked up on the whole page, so this dialog must be gone before the next
  // card's is used.
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await button(cards.first(), '重命名').click()
  // The new room has no name yet, so confirming the untouched box is refused.
  await tapFor(button(page, '确认'), '群聊名称不能为空')
  await page.getByRole('textbox').fill(' 夜谈 ')
  await tapFor(button(page, '确认'), '已重命名')
  await tapFor(button(cards.last(), '置顶'), '已置顶')
  // Pinning moves the last card to the top. Without this wait, `cards.first()` could still be the
  // other room, and the wrong one would be disbanded.
  await cards.first().getByText('下午茶').waitFor()
  await button(cards.first(), '解散').click()
  await tapFor(button(page.getByRole('dialog'), '解散'), '已解散')
  expect(roomsOf(service).rooms).toMatchObject([{ roomName: '夜谈' }])
})

test('a room that was disbanded on another device leaves the list when it is used', async () => {
  const { page, service } = await openApp({ route: '/pages/world/group-rooms/index' })
  const rooms = page.getByRole('article')
  // The list must have loaded before the rooms are removed from the service, or the card to tap
  // would never appear.
  await rooms.first().waitFor()
  roomsOf(service).rooms = []
  await tapFor(button(rooms, '置顶'), '这个群聊已经解散了')
  await rooms.waitFor({ state: 'detached' })
})

test('a sixth doll and a fourth room are refused', async () => {
  const { page, service } = await openApp({
    route: '/pages/world/group-rooms/index',
    // Adds a sixth doll to choose and a second room, so that the room created below is the third
    // and fills the limit.
    async prepare(_, service) {
      allAgents(service).push({ ...newAgent('小六'), agentId: '2999', userId: sampleUserId })
      roomsOf(service).rooms.push(newRoom('4002', '夜谈', ['2001', '2002']))
    },
  })
  await button(page, '发起群聊').click()
  const dolls = page.getByRole('checkbox')
  for (const index of [0, 1, 2, 3, 4]) await dolls.nth(index).click()
  // Five dolls and the owner make six, so the sixth doll is one too many.
  await tapFor(dolls.nth(5), '群聊最多 6 人（含主人）')
  await button(page, '发起群聊 · 6 人').click()
  await waitForPage(page, 'pages/world/group-chat/index')
  expect(roomsOf(service).rooms[0].agentIds).toHaveLength(5)

  await button(topPage(page), '返回').click()
  await page.getByText('3/3 个群聊').waitFor()
  await tapFor(button(page, '发起群聊'), '最多只能创建 3 个群聊，请先解散一个')
})

test('a link to a group chat does not show the dolls of the room that was entered last', async () => {
  // The stored members belong to room 4002 while the link leads to 4001. The pattern would also
  // match a longer heading, so the exact text is compared.
  const { page } = await openApp({
    link: '/pages/world/group-chat/index?roomId=4001&sessionId=4001',
    storage: { groupChatMembers: [{ agentId: '2001', agentName: '月见', avatar: '', roomId: '4002' }] },
  })
  expect(await page.getByRole('heading', { name: /^群聊/ }).textContent()).toBe('群聊')
})
