import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { graphsOf } from '../../service/routes/agentRelation'
import {
  bodiesOf,
  button,
  dialog,
  expectToast,
  hold,
  holdRequests,
  openApp,
  swipeFrom,
  tapFor,
  topPage,
  waitForPage,
} from '../support'
import type { AppOptions } from '../support/app'

async function openGraph(agentId = '2001', options: AppOptions = {}) {
  const storage = { relationGraphIntroSeenV1: '1' }
  const app = await openApp({ route: `/pages/relation/index?agentId=${agentId}`, storage, ...options })
  return { ...app, editor: topPage(app.page) }
}

async function centerOf(target: Locator) {
  await target.hover({ trial: true }) // waits until it stands still
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

test('a first graph shows its root and is stored by the first save; a line is added, edited, undone, saved, deleted and cleared', async () => {
  const { page, editor, service } = await openGraph('2003', { storage: {} })
  const stored = () => graphsOf(service).get('2003')
  await button(page, '我知道了').click()
  await tapFor(button(editor, '添加关系'), '请先选择一个节点')
  expect(stored()).toBeUndefined()

  const form = dialog(page, /新增关系|编辑关系|选择关系对象/)
  await hold(button(editor, '当前 松烟'), form)
  await tapFor(button(form, '保存'), '请填写关系说明')
  await button(form, /^关系对象/).click()
  await form.getByRole('textbox').fill('绯')
  await button(form, /^绯/).click()
  await button(form, '挚友').click()
  await button(form, '保存').click()
  await form.waitFor({ state: 'hidden' })

  await button(editor, '挚友').dblclick()
  await form.getByRole('textbox').fill('对手;旧识')
  await button(form, '保存').click()
  await button(editor, '撤销').click()
  await button(editor, '挚友').waitFor()
  await button(editor, '重做').click()
  await tapFor(button(editor, '保存'), '关系图已保存')
  expect(stored()!.edges).toEqual([
    { sourceAgentId: '2003', targetAgentId: '2004', relationName: '对手;旧识', direction: 0, sort: 0 },
  ])

  await button(editor, '绯').click()
  await button(editor, '删除关系').click()
  await button(page, '删除').click()
  await dialog(page, '删除关系').waitFor({ state: 'hidden' })
  await button(editor, '清空关系图').click()
  await tapFor(button(page, '确认'), '已清空')
  await button(editor, '对手').waitFor({ state: 'detached' })
  expect(stored()).toBeUndefined()
})

test('a doll follows the finger when zoomed and sideways; the 3D view turns, and the picture is saved', async () => {
  const { page, editor } = await openGraph()
  const doll = button(editor, '绯')
  await button(editor, '缩小').click()
  await button(editor, '全屏').click()
  const from = await centerOf(doll)
  await swipeFrom(page, from.x, from.y, 40, -70)
  const to = await centerOf(doll)
  expect([to.x - from.x, to.y - from.y].map(Math.round)).toEqual([40, -70])
  expect(await doll.getAttribute('aria-pressed')).toBe('false')
  expect(await button(editor, '撤销').isEnabled()).toBe(true)

  await tapFor(button(editor, '3D'), '拖动画布可旋转视角')
  await editor.getByText('挚友，宿敌').waitFor()
  const before = await centerOf(doll)
  await swipeFrom(page, 200, 200, 0, 120)
  expect(await centerOf(doll)).not.toEqual(before)
  await Promise.all([page.waitForEvent('download'), tapFor(button(editor, '存图'), '已保存到相册')])
})

test('unsaved edits survive a reload, and are asked about before another doll or page takes their place', async () => {
  const { page, editor, service } = await openGraph()
  const question = dialog(page, '还有内容没有保存')
  await button(editor, '松烟').click()
  await button(editor, '删除关系').click()
  await button(page, '删除').click()
  await page.reload()
  await button(editor, '青梅竹马').waitFor()
  expect(await button(editor, '师徒').count()).toBe(0)

  await button(editor, /^当前娃娃/).click()
  await button(dialog(page, '选择娃屋娃娃'), /^松烟/).click()
  await button(question, '继续编辑').click()
  await button(editor, '返回').click()
  await button(question, '继续编辑').click()

  const release = await holdRequests(page, '**/agent/relation')
  await button(editor, '保存').click()
  await page.getByText('保存中').waitFor()
  await page.goBack()
  await expectToast(page, '关系图已保存', async () => release())
  expect(graphsOf(service).get('2001')!.edges).toHaveLength(5)
  await button(editor, '返回').click()
  await waitForPage(page, 'pages/home/index/index')
})

test("after a restart, a doll's unsaved edits return when it is chosen, until they are discarded", async () => {
  const { page, editor } = await openGraph('2003')
  const start = page.url()
  const removed = button(editor, '师徒')
  async function chooseOther() {
    await button(editor, /^当前娃娃/).click()
    await button(dialog(page, '选择娃屋娃娃'), /^月见/).click()
  }
  await chooseOther()
  await button(editor, '松烟').click()
  await button(editor, '删除关系').click()
  await button(page, '删除').click()
  await removed.waitFor({ state: 'detached' })

  // Without its history, the app starts on the first doll again.
  await page.evaluate(url => history.replaceState(null, '', url), start)
  await page.reload()
  await button(editor, '当前 松烟').waitFor()
  await chooseOther()
  await button(editor, '青梅竹马').waitFor()
  expect(await removed.count()).toBe(0)
  await chooseOther()
  await button(dialog(page, '还有内容没有保存'), '放弃').click()
  await removed.waitFor()
})

test('a first read that fails stores nothing over the graph', async () => {
  const { page, editor, service } = await openGraph('2001', {
    prepare: page =>
      page.route('**/agent/relation/2001', route => route.fulfill({ status: 404, body: '<html>' }), {
        times: 1,
      }),
  })
  await button(editor, '重试').waitFor()
  expect(await button(editor, '保存').count()).toBe(0)
  await button(editor, '重试').click()
  await button(editor, '绯').waitFor()
  expect(bodiesOf(service, 'POST /agent/relation')).toEqual([])
  expect(page.url()).toContain('agentId=2001')
})

test("another user's doll opens no graph", async () => {
  const { editor } = await openGraph('3101')
  await editor.getByText('左上角选择一个娃屋娃娃').waitFor()
  expect(await button(editor, '保存').count()).toBe(0)
})

test('a denied album offers the settings', async () => {
  const { page, editor, service } = await openGraph('2001', { phone: 'iphone' })
  service.phone.next('album.save', 'cancel')
  await button(editor, '存图').click()
  await button(page, '前往设置').waitFor()
})
