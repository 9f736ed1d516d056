import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addFloors, commentsOf, commentVisibilityOf, type SampleLine } from '../../service/world/comments'
import { identityOf, personAged } from '../../service/account/identity'
import { button, openApp, requestsTo, tapFor } from '../support'
import type { AppOptions } from '../support/app'
import { harness } from '../support/harness'

const row = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
const field = (page: Page) => page.getByRole('textbox', { name: '评论' })
/** What the section has told its page: whether it shows, and the count. */
const reported = (page: Page, visible: boolean, count: number) =>
  page.getByText(`reported ${visible} ${count}.`).waitFor()
const lines = (count: number, label: string) =>
  Array.from({ length: count }, (_, n): SampleLine => ['小满', `${label} ${n + 1}。`])

const openThread = (floors: SampleLine[][], options: AppOptions = {}) =>
  openApp(
    harness(
      'Comments',
      { targetId: '9' },
      {
        ...options,
        async prepare(page, service) {
          addFloors(commentsOf(service), { targetType: 'AGENT', targetId: '9' }, floors)
          await options.prepare?.(page, service)
        },
      },
    ),
  )

test('comments come page by page, and a failed page can be requested again', async () => {
  const { page, service } = await openThread(lines(12, '楼').map(line => [line]))
  await reported(page, true, 12)
  service.next('GET /app/comment/list', { code: 500, msg: '服务忙' })
  await button(page, '查看更多评论').click()
  await page.getByRole('alert').getByText('服务忙').waitFor()
  expect(await page.getByRole('article').count()).toBe(10)
  await button(page, '重试').click()
  await row(page, '楼 1。').waitFor()
  expect(await page.getByRole('article').count()).toBe(12)
  expect(await button(page, '查看更多评论').count()).toBe(0)
})

test('a reply stays last in its floor, and only once, while the floor’s pages load', async () => {
  const { page } = await openThread([[['阿迟', '楼主'], ...lines(24, '层')]])
  await button(row(page, '层 2。'), '回复').click()
  await field(page).fill('我也觉得')
  await button(page, '发送').click()
  await reported(page, true, 26)

  await button(page, '展开 22 条回复').click()
  await button(page, '展开 4 条回复').click()
  await row(page, '层 24。').waitFor()
  const texts = await page.getByRole('article').getByRole('paragraph').allTextContents()
  expect(texts).toHaveLength(26)
  expect([texts[1], texts[25]]).toEqual(['小满：层 1。', '栗子 回复 小满：我也觉得'])
})

test('authors without a nickname are called unnamed, also by those who answer them', async () => {
  const { page } = await openThread([[['阿迟', '楼主'], ...lines(2, '层')]], {
    async prepare(_, service) {
      const [root, first, second] = commentsOf(service).comments.slice(-3)
      root.author.nickname = first.author.nickname = second.replyTo!.nickname = ''
    },
  })
  await row(page, '楼主').getByText('未定名').waitFor()
  const texts = await row(page, '层').getByRole('paragraph').allTextContents()
  expect(texts).toEqual(['未定名：层 1。', '小满 回复 未定名：层 2。'])
  await button(row(page, '楼主'), '回复').click()
  await page.getByText('回复 未定名', { exact: true }).waitFor()
})

test('a blank draft is not sent, a refused one is kept, a sent one heads the list', async () => {
  const { page, service } = await openThread([])
  await page.getByText('还没有人说话，来说第一句').waitFor()
  await field(page).fill('  ')
  await tapFor(button(page, '发送'), '说点什么再发吧')

  service.next('POST /app/comment', { code: 55005, msg: '内容未通过审核' })
  await field(page).fill(' <b>你好</b> ')
  await tapFor(button(page, '发送'), '内容未通过审核')
  await button(page, '发送').click()
  await row(page, '<b>你好</b>').waitFor()
  await reported(page, true, 1)
  expect(await field(page).inputValue()).toBe('')
  expect(requestsTo(service, 'POST /app/comment')).toHaveLength(2)
})

test('deleting a reply lowers the count by one, deleting a root by its whole floor', async () => {
  const { page } = await openThread([
    lines(1, '楼'),
    [['栗子', '我的楼'], ['栗子', '我的回复'], ...lines(2, '层')],
  ])
  await reported(page, true, 5)
  const confirm = button(page.getByRole('dialog').or(page.getByRole('alertdialog')), '删除')

  await button(row(page, '我的回复'), '删除').click()
  await confirm.click()
  await reported(page, true, 4)
  await row(page, '层 2。').waitFor()

  await button(row(page, '层 2。'), '回复').click()
  await button(row(page, '我的楼'), '删除').click()
  await page.getByText('楼下的回复会一起删掉').waitFor()
  await confirm.click()
  await reported(page, true, 1)
  expect(await page.getByRole('article').count()).toBe(1)
  expect(await page.getByText('回复 小满').count()).toBe(0)
})

test('a report sends its reason; one made before is recognised', async () => {
  const { page, service } = await openThread(lines(2, '楼').map(line => [line]))
  await button(row(page, '楼 1。'), '举报').click()
  await tapFor(button(page, '垃圾信息'), '已收到举报')
  expect(service.log.findLast(({ route }) => route.endsWith('/report'))?.body).toMatchObject({
    reason: '垃圾信息',
  })

  commentsOf(service).comments.at(-1)!.reportedBy.push(service.user.id) // from another phone
  await button(row(page, '楼 2。'), '举报').click()
  await tapFor(button(page, '儿童安全'), '你已经举报过这条了')
  expect(await button(page, '已举报').count()).toBe(2)
})

test('a refusal for missing verification leads there, and the draft is back after it', async () => {
  const { page, service } = await openThread([])
  await field(page).fill('你好')
  identityOf(service).person = undefined
  await button(page, '发送').click()
  await page.getByText('实名后才能评论').waitFor()
  await button(page, '取消').click()
  await page.getByRole('button', { name: '实名认证后才能评论' }).click()
  await button(page, '去实名').click()
  await page.waitForURL(/identityAuth/)

  identityOf(service).person = personAged(30)
  await page.goBack()
  expect(await field(page).inputValue()).toBe('你好')
})

test('a visitor sees only the way to the login', async () => {
  const { page } = await openThread([lines(1, '楼')], { signedIn: false })
  await reported(page, false, 0)
  await page.getByRole('button', { name: '去登录' }).click()
  await page.waitForURL(/auth\/login/)
})

test('the thread is absent for a user who may not see it', async () => {
  const { page } = await openThread([lines(1, '楼')], {
    prepare: async (_, service) => (commentVisibilityOf(service).visible = false),
  })
  await reported(page, false, 0)
  expect(await page.getByRole('region', { name: '评论' }).count()).toBe(0)
})

test('a failed check of the access can be repeated', async () => {
  const { page } = await openThread([lines(1, '楼')], {
    prepare: async (_, service) => service.next('GET /app/comment/access', { code: 500, msg: '服务忙' }),
  })
  await page.getByRole('alert').getByText('服务忙').waitFor()
  await button(page, '重试').click()
  await reported(page, true, 1)
})

test('an unsent reply is still there when its sheet is opened again', async () => {
  const { page } = await openApp({ route: '/pages/world/detail/index?id=3101' })
  const openSheet = () => page.getByRole('button', { name: '评论' }).click()
  await openSheet()
  await button(page, '回复').click()
  await field(page).fill('写到一半')
  await button(page, '关闭').click()
  await field(page).waitFor({ state: 'detached' })
  await openSheet()
  await page.getByText('回复 青柠').waitFor()
  expect(await field(page).inputValue()).toBe('写到一半')
})

test('a late page of the previous target is dropped', async () => {
  const { page } = await openThread([lines(3, '层')])
  await reported(page, true, 3)
  const held = new Promise<() => Promise<void>>(resolve => {
    void page.route(/targetId=2002/, route => resolve(() => route.continue()))
  })
  await page.getByRole('textbox', { name: 'target' }).fill('2002')
  const release = await held
  await page.getByRole('textbox', { name: 'target' }).fill('10')
  await reported(page, true, 0)
  await Promise.all([
    page.waitForEvent('requestfinished', request => request.url().includes('2002')),
    release(),
  ])
  await field(page).fill('还是空的')
  expect(await page.getByRole('article').count()).toBe(0)
  await reported(page, true, 0)
})
