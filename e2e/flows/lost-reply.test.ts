/*
 * Checks that a write takes effect once even when the app never learns that it did. Each entry of
 * `writes` says how to trigger a call and how to count its effect in the service's own stores, so
 * the tests compare the count before and after instead of trusting the screen. The first test
 * loses the reply while the app keeps running; the second also reloads the app and saves again.
 * The last two tests cover the opposite risk, that a retry is mistaken for an earlier write or
 * overwrites newer data.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { invitationsOf } from '../../service/account/invitations'
import { allAgents } from '../../service/agents'
import { copyDraft, ownDrafts } from '../../service/avatar/drafts'
import { calendarOf } from '../../service/calendar/store'
import { submissionsOf } from '../../service/catalogue/store'
import { chatsOf } from '../../service/chat/history'
import { murmursOf } from '../../service/murmurs/store'
import { roomsOf } from '../../service/group/rooms'
import { findTask } from '../../service/payment/tasks'
import { devicesOf } from '../../service/routes/device'
import { songsOf } from '../../service/routes/songs'
import { voiceprintsOf } from '../../service/routes/voiceprint'
import { allStories } from '../../service/story/stories'
import { vaultOf } from '../../service/vault/store'
import { slotsOf } from '../../service/voices/slots'
import { commentsOf } from '../../service/world/comments'
import type { Route } from '../../src/api/routes'
import { button, chooseFiles, dialog, openApp, tapFor, topPage } from '../support'
import { tapWhenIdle } from '../avatar/support'

/**
 * One row of the table that both `test.each` blocks run. `count` is read before and after the
 * write, and only the difference matters, so it may return a number of records, a remaining quota,
 * or 0 and 1 for a state that is either reached or not.
 */
interface Write {
  url: string
  /** Enters something and taps "save". */
  enter: (page: Page) => Promise<void>
  /** The call that this sends. */
  call: Route
  /** How many such records the service has, or what stands for that. */
  count: (service: LocalService) => number
  /** 1 by default; -1 for what a write uses up. */
  change?: number
  /** For a form that outlasts a reload: the button that saves it, and the toast that follows. */
  again?: [save: string, toast: string]
}

/**
 * The content is a heading followed by one line of the user, given as a buffer, so no file has to
 * exist on disk.
 */
const historyFile = { name: '聊天.txt', mimeType: '', buffer: Buffer.from('# 小满\n用户：在吗') }

const writes: Write[] = [
  {
    url: '/pages/home/index/index',
    async enter(page) {
      await button(page, '新娃到家').click()
      await page.getByRole('dialog').getByRole('textbox').fill('小满')
      await button(page, '确认创建').click()
    },
    call: 'POST /agent',
    count: service => allAgents(service).length,
  },
  {
    url: '/pages/auth/import/index?agentId=2001',
    async enter(page) {
      await chooseFiles(page.getByText('点击添加聊天记录文件'), historyFile)
      await page.getByText('导入到 TA 的记忆').click()
      await page.getByText('确认导入（1）').click()
    },
    call: 'POST /agent/{agentId}/chat-history/import',
    // The import shows up as one more chat session, however many messages the file holds.
    count: service => chatsOf(service).sessions.length,
  },
  {
    url: '/pages/world/detail/index?id=3101',
    async enter(page) {
      await button(page, '领养').click()
      await page.getByLabel('娃的姓名').fill('小满')
      await button(page, '确认领养').click()
    },
    call: 'POST /agent/word/copy/{agentId}',
    count: service => allAgents(service).length,
  },
  {
    url: '/pages/world/group-create/index',
    async enter(page) {
      // Ticks the first two dolls. The button then reads 3 people, one more than the ticks, so its
      // label also confirms that both ticks have registered.
      for (const index of [0, 1]) await page.getByRole('checkbox').nth(index).click()
      await button(page, '发起群聊 · 3 人').click()
    },
    call: 'POST /app/group-chat/rooms',
    count: service => roomsOf(service).rooms.length,
  },
  {
    url: '/diyVudPage/avatar/detail?id=1',
    enter: page => tapWhenIdle(button(page, '保存')),
    call: 'POST /bjd/drafts',
    count: service => ownDrafts(service).length,
  },
  {
    url: '/pages/sound/vud/mix',
    async enter(page) {
      await page.getByRole('textbox').first().fill('睡前红茶')
      await button(page, /必填/).click()
      await button(page, 'Ivy').click()
      await button(page, '保存混音').click()
      await button(page, '确认保存').click()
    },
    call: 'POST /userVoice/mix',
    count: service => slotsOf(service).length,
  },
  {
    url: '/pages/sound/vud/design?id=4002',
    async enter(page) {
      await button(page, /^软糯甜美/).click()
      await button(page, '生成试听音色').click()
      await button(page, '保存娃音').click()
      await button(page, '确认保存').click()
    },
    call: 'POST /userVoice/design/confirm',
    // Saving a design uses up one of the voice slot's attempts and adds no slot, so this counts
    // down. A write that went through twice would take two attempts and miss the expected `before
    // - 1`.
    count: service => slotsOf(service).find(({ id }) => id === '4002')!.attempts,
    change: -1,
  },
  {
    url: '/pages/voiceprint/index?agentId=2001',
    async enter(page) {
      await button(page, '添加声纹').click()
      await page.getByRole('dialog').getByLabel('姓名').fill('妈妈')
      await page.getByRole('radio', { name: '那是我忘词了' }).click()
      await button(page, '保存').click()
    },
    call: 'POST /agent/voice-print',
    count: service => voiceprintsOf(service).length,
  },
  {
    url: '/pages/device/management/index?agentId=2001',
    async enter(page) {
      await button(page, '添加设备').click()
      await page.getByRole('dialog').getByRole('textbox').fill('123456')
      await button(page, '立即绑定').click()
    },
    call: 'POST /device/bind/{agentId}/{code}',
    count: service => devicesOf(service).length,
  },
  {
    url: '/pages/wa/tasks/detail?id=3',
    async enter(page) {
      await button(page, '重新提交').click()
      await button(page, '提交审核').click()
      await button(dialog(page, '确认提交任务？'), '提交审核').click()
    },
    call: 'POST /wa/tasks/{taskId}/submission',
    // Turns a state into a count: 0 while the task is not pending, 1 once the submission has
    // arrived. The task must not be pending at the start, or the expected step from 0 to 1 could
    // not happen.
    count: service => Number(findTask(service, '3').submissionStatus === 'PENDING'),
  },
  {
    url: '/pages/world/vault/item-form/index',
    async enter(page) {
      await topPage(page).getByRole('textbox').first().fill('小满的裙子')
      await button(page, '保存').click()
    },
    call: 'POST /vault/items',
    count: service => vaultOf(service).items.length,
    again: ['保存', '已新增娃物'],
  },
  {
    url: '/pages/world/vault/item/index?id=8001',
    async enter(page) {
      await button(page, '更多').click()
      await page.getByRole('menuitem', { name: '复制' }).click()
      await button(page, '确认').click()
    },
    call: 'POST /vault/items/{id}/copy',
    count: service => vaultOf(service).items.length,
  },
  {
    url: '/pages/world/vault/watch/index',
    async enter(page) {
      await button(page, '新增蹲物').click()
      await page.getByRole('textbox', { name: '名称' }).fill('小满的帽子')
      await button(page, '保存').click()
    },
    call: 'POST /vault/watchlist',
    count: service => vaultOf(service).watchlist.length,
    again: ['保存', '已新增'],
  },
  {
    url: '/pages/world/wacal/index/index',
    async enter(page) {
      await button(page.locator('.day-panel'), '待办').click()
      await page.getByRole('textbox').fill('给小满补妆')
      await button(page, '保存').click()
    },
    call: 'POST /wacal/todos',
    count: service => calendarOf(service).tasks.length,
  },
  {
    url: '/diyVudPage/avatar/plan-submit?name=小满',
    enter: page => button(page, '提交申请').click(),
    call: 'POST /bjd/plans/submission',
    count: service => submissionsOf(service).plans.length,
    again: ['提交申请', '已提交'],
  },
  {
    url: '/diyVudPage/avatar/plan-detail?id=5001',
    async enter(page) {
      await page.getByRole('textbox', { name: '评论' }).fill('像小满')
      await button(page, '发送').click()
    },
    call: 'POST /app/comment',
    // Counts only comments with the text entered above, so the sample comments do not matter: 0
    // before, 1 after, and 2 if the comment were posted twice.
    count: service => commentsOf(service).comments.filter(({ content }) => content === '像小满').length,
  },
  {
    url: '/pages/world/murmur/index',
    async enter(page) {
      await button(page, '跳过').click()
      await button(page, '评论').first().click()
      await page.getByRole('textbox').fill('小满也在看')
      await button(page, '发送').click()
    },
    call: 'POST /app/murmur/comment',
    // Flattens the comments of all posts into one list, so the count does not depend on which post
    // the first comment button belongs to.
    count: service => murmursOf(service).posts.flatMap(({ comments }) => comments).length,
  },
  {
    url: '/pages/sound/vud/index?tab=song',
    async enter(page) {
      await button(page, '我知道了').click()
      await button(page, '音色融合').click()
      await button(dialog(page, '音色融合'), '确认').click()
    },
    call: 'POST /userVoice/song/{songId}/fusion',
    count: service => songsOf(service).fusionDays.length,
  },
  {
    url: '/pages/world/group-rooms/index',
    async enter(page) {
      await button(page, '解散').click()
      await button(page.getByRole('dialog'), '解散').click()
    },
    call: 'DELETE /app/group-chat/rooms/{roomId}',
    // Dissolving removes a room, hence the change of -1. A repeated call must neither take a
    // second room nor show the user a failure for one that is already gone.
    count: service => roomsOf(service).rooms.length,
    change: -1,
  },
  {
    url: '/pages/world/user/index?invite=1',
    async enter(page) {
      await button(page, '填写邀请码').click()
      await page.getByRole('textbox').fill('QVWA1002')
      await button(page, '确认绑定').click()
    },
    call: 'POST /invite/fillCode',
    // Filling in a code adds one entry to the inviters.
    count: service => invitationsOf(service).inviters.size,
  },
  {
    url: '/pages/world/foster/accept/index?code=moon',
    enter: page => button(page, '确认领养').click(),
    call: 'POST /app/foster/bind',
    count: service => allAgents(service).length,
  },
  {
    url: '/pages/world/story/editor/index?id=5001',
    async enter(page) {
      await button(page, '检查与发布').click()
      await button(page, '提交发布').click()
      await button(page.getByRole('dialog'), '提交发布').click()
    },
    call: 'POST /app/story/{storyId}/publish',
    // Publishing creates no story but moves an existing one to `pending`, so only stories in that
    // state are counted.
    count: service => allStories(service).filter(({ status }) => status === 'pending').length,
  },
  {
    url: '/pages/user/profile/index',
    async enter(page) {
      await button(page, '修改密码').click()
      await page.getByPlaceholder('请输入原密码').fill('quenvale')
      for (const hint of ['请输入新密码', '请再次输入新密码'])
        await page.getByPlaceholder(hint).fill('Xiaoman1!')
      await button(page, '确认').click()
    },
    call: 'PUT /user/change-password',
    // Goes from 0 to 1 when the new password is in place. A blind retry would send an old password
    // that no longer matches, so the check for failure toasts matters most here.
    count: service => Number(service.user.password === 'Xiaoman1!'),
  },
]

/** Keeps the texts of all toasts. */
const watchToasts = (page: Page) =>
  page.addInitScript(() => {
    // A set outlives the toasts themselves, so a message that vanished before the test looked is
    // still found. Each page load runs the script again and starts with an empty set.
    const shown = new Set<string>()
    Object.assign(self, { shown })
    // Watches the whole document from before the app renders. `characterData` also catches a toast
    // whose text changes in place, without a node being added.
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll('.app-toast')) shown.add(toast.textContent!.trim())
    }).observe(document, { childList: true, subtree: true, characterData: true })
  })

// `change` is taken out of the row to give it its default of 1; the rest stays together as
// `write`.
test.each(writes)('$call goes through once when its reply is lost', async ({ change = 1, ...write }) => {
  const { page, service } = await openApp({ route: write.url, prepare: watchToasts })
  const before = write.count(service)
  // Set only after the app has opened, right before the user acts, so it is the write that loses
  // its reply.
  service.next(write.call, { lose: true })
  await write.enter(page)
  // Asks the service, not the page, whether the write has arrived. With 5 records before and the
  // default change, this waits for 6.
  await expect.poll(() => write.count(service)).toBe(before + change)
  await page
    .getByText(/成功|已提交|已新增|已复制|已解散|融合中|小满|发起了群聊/)
    .first()
    .waitFor()
  // Joins the recorded toasts into one string and rejects words for failure or an unknown error.
  // The user must not be told that something failed when it went through.
  expect(
    await page.evaluate(() => [...(self as unknown as { shown: Set<string> }).shown].join()),
  ).not.toMatch(/失败|未知/)
  // Counts again after the page has shown its result. The poll above stops as soon as the number
  // fits, so a retry that arrived later and wrote a second record would only be seen here.
  expect(write.count(service)).toBe(before + change)
})

// Only rows with `again` take part: their forms can still be saved after a reload, which the
// second save depends on.
test.each(writes.filter(({ again }) => again))(
  '$call goes through once when the app ends before its reply and the user saves again',
  async write => {
    const { page, service } = await openApp({ route: write.url })
    const before = write.count(service)
    const [method, path] = write.call.split(' ')
    await page.route(`**${path}`, route => {
      // The method is compared because other requests may share the path, such as the one that
      // loads the list. The count tells the first write from later ones: once the service has the
      // record, everything passes through normally.
      const isFirst = route.request().method() === method && write.count(service) === before
      // `route.fetch()` delivers the request to the service, but the route is never fulfilled, so
      // the page keeps waiting for its answer.
      return isFirst ? void route.fetch() : route.continue() // the first one's reply never arrives
    })
    await write.enter(page)
    await expect.poll(() => write.count(service)).toBe(before + 1)
    // Ends the app while the write is still open. What it knows about that write afterwards must
    // come from what it had stored.
    await page.reload()
    const [save, toast] = write.again!
    await tapFor(button(topPage(page), save), toast)
    // The second save has shown its success toast, yet the service still holds a single new
    // record.
    expect(write.count(service)).toBe(before + 1)
  },
)

test('a murmur requested after a reload is a new one, even if the reply to the last was lost', async () => {
  const { page, service } = await openApp({ route: '/pages/world/murmur/index' })
  await button(page, '跳过').click()
  // Keeps the service's own array and not a copy, so `posts.length` below follows each new murmur.
  const { posts } = murmursOf(service)
  const before = posts.length
  // With `times: 1`, only the first request loses its reply; the second goes to the service
  // untouched.
  await page.route('**/murmur/generate/*', route => void route.fetch(), { times: 1 })
  // Both rounds make the same request. With 4 posts before, the service must have 5 and then 6:
  // asking again is a wish for another murmur, not a retry of the lost one.
  for (const added of [1, 2]) {
    await button(page, '召唤一条絮语').click()
    await button(page, /松烟.*写絮语/).click()
    await expect.poll(() => posts.length).toBe(before + added)
    await page.reload()
  }
})

test('after a reload, a design whose save never arrived does not replace one that was made since', async () => {
  const { page, service } = await openApp({ route: '/diyVudPage/avatar/detail?id=1' })
  const save = () => tapWhenIdle(button(page, '保存'))
  const url = '**/bjd/drafts'
  // Resolves when the app sends its save but neither forwards nor answers the request, so the
  // service never sees this design. Other methods on the same address continue, as the page may
  // need them.
  const sent = new Promise<void>(resolve => {
    void page.route(url, route => (route.request().method() === 'POST' ? resolve() : route.continue()))
  })
  await save()
  // Without this wait, the reload could come before the save was sent, and there would be no
  // unfinished write to test.
  await sent
  await page.reload()
  // Lifts the block, so that the next save can reach the service.
  await page.unroute(url)
  const source = ownDrafts(service).find(({ groupId }) => groupId !== '1')!
  // Stands for the design made since: a draft is copied directly at the service, behind the app's
  // back.
  copyDraft(service, source.matchCode!)
  // A deep copy, because the comparison at the end would prove nothing if both sides were the same
  // objects.
  const others = structuredClone(ownDrafts(service))
  await save()
  await expect.poll(() => ownDrafts(service)).toHaveLength(others.length + 1)
  // The new draft comes first in the list, so everything after it must equal the earlier drafts in
  // content and order. A save that replaced one of them would fail here or at the length above.
  expect(ownDrafts(service).slice(1)).toEqual(others)
})
