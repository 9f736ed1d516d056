import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { allowanceOf } from '../../service/chat/allowance'
import { grantMembership } from '../../service/payment/membership'
import { playTurn, readerPrefOf, settleChapter, storyPlaysOf } from '../../service/story/plays'
import { openApp } from '../support'
import {
  bodiesOf,
  button,
  dialog,
  holdRequests,
  pickFromAlbum,
  requestsTo,
  swipeFrom,
  tapFor,
  topPage,
  waitForPage,
  expectToast,
} from '../support/actions'
import { signInByEmail } from '../support/captcha'
import { addPlay, addStory, composer, passages, playUrl, readAnswer, sendTurn } from './reader'

/** Holds back the replies from `url`, which the service has sent, until the returned function is called. */
async function holdReplies(page: Page, url: string) {
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  await page.route(
    url,
    async route => {
      const response = await route.fetch()
      await released
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  return async () => release()
}

const playRoute = 'pages/world/story/play/index'

async function openPlay(...play: Parameters<typeof addPlay> extends [unknown, ...infer Rest] ? Rest : never) {
  const app = await openApp({
    route: playUrl,
    prepare(page, service) {
      addPlay(service, ...play)
      return page.clock.install()
    },
  })
  await passages(app.page).first().waitFor()
  return app
}

test('a story is cast, read and settled to its end', async () => {
  const { page, service } = await openApp({
    route: '/pages/world/story/library/index?agentId=2001&name=月见',
    prepare(page, service) {
      addStory(service)
      return page.clock.install()
    },
  })
  await button(page, /^末班车/).click()
  await page.getByRole('group', { name: '售票员' }).getByRole('button', { name: 'TA来演' }).click()
  await page.getByText('88%').waitFor()
  await button(page, '选娃扮演').waitFor() // the entry doll is taken
  const hint = button(page, /下拉，续写这段散文/)
  await hint.scrollIntoViewIfNeeded()
  await swipeFrom(page, 200, 300, 0, 200) // back to the roles
  expect(await passages(page).count()).toBe(0)
  await hint.scrollIntoViewIfNeeded()
  const { y } = (await hint.boundingBox())!
  service.next('POST /app/story/reader/start', { lose: true })
  await swipeFrom(page, 195, y + 20, 0, 80)
  await passages(page).waitFor()
  expect(requestsTo(service, 'POST /app/story/reader/start')).toMatchObject([
    { query: { agentId: '2001' }, body: { a: '2001' } },
  ])

  // Every length that the answer has on screen, from its first appearance on.
  const lengths = await page.evaluateHandle(() => {
    const seen: number[] = []
    const log = document.querySelector('[role=log]')!
    new MutationObserver(() => {
      const answer = log.querySelectorAll('article')[2]
      if (answer) seen.push(answer.textContent.length)
    }).observe(log, { subtree: true, childList: true, characterData: true })
    return seen
  })
  await readAnswer(page, () => sendTurn(page, ' 你好 '))
  expect((await lengths.jsonValue())[0]).toBe(0)
  await readAnswer(page, () => button(page, '上车').click())
  await page.getByRole('log').getByText('旧车票').waitFor()
  await readAnswer(page, () => button(page, '快进剧情').click())
  expect(bodiesOf(service, 'POST /app/story/reader/advance').map(body => body.userInput)).toEqual([
    '你好',
    '上车',
  ])

  await button(page, '本章到这里，去结算').click()
  for (const name of ['车来了。', '门开了。', '车开了。']) await page.getByRole('checkbox', { name }).click()
  await tapFor(button(page, '收进记忆'), '请至少勾选一条剧情记忆')
  await button(page, '改写').first().click()
  await topPage(page).getByRole('textbox').fill(' 一起等到了车 ')
  await page.getByRole('checkbox', { name: '把这段记进她的记忆' }).click()
  service.next('POST /app/story/reader/settle/commit', { code: 500, msg: '服务忙' })
  await tapFor(button(page, /收进记忆/), '服务忙')
  await button(page, /收进记忆/).click()
  await page.getByRole('heading', { name: '终点' }).waitFor()
  expect(bodiesOf(service, 'POST /app/story/reader/settle/commit')[1]).toMatchObject({
    chapterIndex: 0,
    choice: 'kept',
    writeBackToAgent: true,
    items: [{ text: '一起等到了车', checked: true }, { checked: false }, { checked: false }],
  })

  await button(page, '阅读设置').click()
  await button(page, /提前结束这一章/).click()
  await button(page, '结束并去结算').click()
  await button(page, '本章到这里，去结算').click()
  await tapFor(button(page, '继续'), '这个故事，走完了')
  await waitForPage(page, 'pages/world/story/library/index')
})

test('a refused turn is never lost: it stays undelivered, returns to the field, or waits for tiles', async () => {
  const { page, service } = await openPlay(['你好'])
  const advance = 'POST /app/story/reader/advance'
  service.next(advance, { code: 55004, msg: '内容未送达' })
  await sendTurn(page, '第一句')
  await page.getByRole('img', { name: '未送达' }).waitFor()
  expect(await composer(page).inputValue()).toBe('')
  service.next(advance, { code: 55004, msg: '内容未送达' })
  await passages(page).nth(3).click({ button: 'right' })
  await button(page, '重新发送').click()
  await expect
    .poll(() => bodiesOf(service, advance).map(body => body.userInput))
    .toEqual(['第一句', '第一句'])

  service.next(advance, { code: 500, msg: '服务忙' })
  await tapFor(button(page, '再等等'), '服务忙')
  expect([await composer(page).inputValue(), await passages(page).count()]).toEqual(['再等等', 3])

  allowanceOf(service).used = 1e6
  await sendTurn(page, '我不想活了')
  expect(requestsTo(service, advance)).toHaveLength(3)
  await page.getByRole('dialog').getByRole('button').last().click() // the care notice
  await readAnswer(page, () => button(page, '开启瓦片消耗').click())
  expect([await composer(page).inputValue(), await passages(page).nth(3).textContent()]).toEqual([
    '',
    '我不想活了',
  ])
})

test('an undelivered turn stays above the next chapter', async () => {
  const { page, service } = await openPlay(['你好'])
  service.next('POST /app/story/reader/advance', { code: 55004, msg: '内容未送达' })
  await sendTurn(page, '第一句')
  await page.getByRole('img', { name: '未送达' }).waitFor()
  await button(page, '阅读设置').click()
  await button(page, /提前结束这一章/).click()
  await button(page, '结束并去结算').click()
  await button(page, '本章到这里，去结算').click()
  await button(page, '不保存').click()
  await passages(page).last().getByText('第 2 章').waitFor()
  expect(await passages(page).nth(3).textContent()).toContain('第一句')
})

test('a turn whose reply is lost is written once, and one that never arrived returns to the field', async () => {
  const { page, service, go } = await openPlay(['你好'], { chapters: [] })
  const advance = 'POST /app/story/reader/advance'
  service.next(advance, { lose: true })
  await readAnswer(page, () => sendTurn(page, '我在听'))
  expect([await composer(page).inputValue(), await passages(page).count()]).toEqual(['', 5])

  const loseTurn = async (text: string) => {
    await page.route('**/reader/advance', route => route.abort(), { times: 1 })
    await expectToast(page, '结果未知', async () => {
      await sendTurn(page, text)
      await page.getByText('思考中').waitFor()
      await page.clock.runFor(6000)
    })
  }
  await loseTurn('走吧')
  expect([await composer(page).inputValue(), await passages(page).count()]).toEqual(['走吧', 5])
  await page.goBack()
  await waitForPage(page, 'pages/home/index/index')
  await go(playUrl)
  await passages(page).nth(4).waitFor()
  expect([await composer(page).inputValue(), await passages(page).count()]).toEqual(['走吧', 5])
  await button(page, '发送').click()
  await readAnswer(page, () => button(page, '确认').click())
  expect(await passages(page).count()).toBe(7)
  expect(requestsTo(service, advance)).toHaveLength(2)

  await loseTurn('到了')
  playTurn(service, storyPlaysOf(service).plays[0], '到了')
  await page.reload()
  await passages(page).nth(8).waitFor()
  expect(await composer(page).inputValue()).toBe('')
})

test('a turn that is still being written shows on return and after a reload; one that fails meanwhile is in the field', async () => {
  const { page, service, go } = await openPlay(['你好'], { chapters: [] })
  let answer!: Route
  await page.route('**/reader/advance', route => void (answer = route))
  const expectWriting = async (text: string) => {
    await page.getByText('思考中').waitFor()
    expect([await passages(page).last().textContent(), await composer(page).isDisabled()]).toEqual([
      text,
      true,
    ])
  }
  const leave = async () => {
    await page.goBack()
    await waitForPage(page, 'pages/home/index/index')
  }
  await sendTurn(page, '我在听')
  await expectWriting('我在听')
  await leave()
  await go(playUrl)
  await expectWriting('我在听')
  await page.reload()
  await expectWriting('我在听')
  playTurn(service, storyPlaysOf(service).plays[0], '我在听')
  await readAnswer(page, () => page.clock.runFor(3000))
  expect(await passages(page).count()).toBe(5)

  await sendTurn(page, '走吧')
  await page.reload()
  await expectWriting('走吧')
  await page.clock.runFor(180_000)
  await expect.poll(() => composer(page).inputValue()).toBe('走吧')

  await button(page, '发送').click()
  await expectWriting('走吧')
  await leave()
  await expectToast(page, '内容未送达', () => answer.fulfill({ json: { code: 55004, msg: '内容未送达' } }))
  await go(playUrl)
  await passages(page).nth(4).waitFor()
  expect([await composer(page).inputValue(), await composer(page).isEnabled()]).toEqual(['走吧', true])

  await button(page, '发送').click()
  await expectWriting('走吧')
  await answer.fulfill({ json: { code: 55004, msg: '内容未送达' } })
  await composer(page).fill('等等')
  await leave()
  await go(playUrl)
  await expect.poll(() => composer(page).inputValue()).toBe('走吧\n等等')
})

test('an edited passage outlasts the back press and a reload', async () => {
  const { page, service } = await openPlay(['你好'])
  const editor = dialog(page, /^编辑这一/)
  async function openEditor() {
    await passages(page).nth(1).click({ button: 'right' })
    await button(page, /^编辑这一句/).click()
  }
  await openEditor()
  await editor.getByRole('textbox').fill('晚上好')
  for (const layer of [editor, dialog(page, '你说的这句')]) {
    await page.goBack()
    await layer.waitFor({ state: 'detached' })
  }
  await page.goBack()
  await button(page, '继续编辑').click()
  await page.reload()
  expect(await editor.getByRole('textbox').inputValue()).toBe('晚上好')
  service.next('POST /app/story/reader/message/edit', { lose: true })
  await readAnswer(page, () => button(editor, '保存').click())
  expect(bodiesOf(service, 'POST /app/story/reader/message/edit')).toMatchObject([{ content: '晚上好' }])

  await openEditor()
  await editor.getByRole('textbox').fill('早上好')
  await page.goBack()
  await button(page, /^删除这一句/).click()
  await button(page, '确定删除').click()
  await expect.poll(() => passages(page).count()).toBe(1)
  await page.goBack()
  await waitForPage(page, 'pages/home/index/index')
})

const changedElsewhere = (page: Page) => dialog(page, '这里的内容后来在别处改过')
const editor = (page: Page) => dialog(page, '编辑这一句')

async function editFirstTurn(page: Page, text: string) {
  await passages(page).nth(1).click({ button: 'right' })
  await button(page, /^编辑这一句/).click()
  await editor(page).getByRole('textbox').fill(text)
}

test('an edit and a deletion ask before they remove what another device has read on', async () => {
  const { page, service } = await openPlay(['你好'], { chapters: [] })
  const [play] = storyPlaysOf(service).plays
  async function decline() {
    await button(changedElsewhere(page), '取消').click()
    await expect.poll(() => passages(page).count()).toBe(5)
    expect(play.passages).toHaveLength(5)
  }
  await editFirstTurn(page, '晚上好')
  playTurn(service, play, '走吧')
  await button(editor(page), '保存').click()
  await decline()
  await button(editor(page), '保存').click()
  await readAnswer(page, () => button(changedElsewhere(page), '确认').click())
  expect([await passages(page).nth(1).textContent(), await passages(page).count()]).toEqual(['晚上好', 3])

  await passages(page).nth(2).click({ button: 'right' })
  playTurn(service, play, '走吧')
  await button(page, /^删除这一段/).click()
  await button(page, '确定删除').click()
  await decline()
})

test('an edit that returns after a restart does not remove what was read since', async () => {
  const { page, service } = await openPlay(['你好'], { chapters: [] })
  async function closeEditor() {
    await page.goBack()
    await editor(page).waitFor({ state: 'detached' })
  }
  await editFirstTurn(page, '晚上好')
  await closeEditor()
  await page.goBack()
  await readAnswer(page, () => button(page, '快进剧情').click())
  await page.reload()
  await button(editor(page), '保存').click()
  await button(changedElsewhere(page), '取消').click()
  await editor(page).waitFor()
  expect(storyPlaysOf(service).plays[0].passages).toHaveLength(4)

  await closeEditor()
  await readAnswer(page, () => sendTurn(page, '走吧'))
  await page.reload()
  await passages(page).nth(5).waitFor()
  expect(await editor(page).count()).toBe(0)
})

test('a late answer of the drawer undoes nothing newer', async () => {
  const { page } = await openPlay(['你好'], { chapters: [] })
  const drawer = dialog(page, '阅读设置')
  const spending = (checked: boolean) => drawer.getByRole('switch', { name: '瓦片消耗', checked })
  await button(page, '阅读设置').click()
  const releasePref = await holdReplies(page, '**/reader/pref')
  await drawer.getByRole('radio', { name: '5', exact: true }).click()
  await spending(false).click()
  await spending(true).waitFor()
  await Promise.all([page.waitForResponse('**/reader/pref'), releasePref()])
  await spending(true).waitFor()

  const sendPref = await holdRequests(page, '**/reader/pref', 1)
  await drawer.getByRole('radio', { name: '1', exact: true }).click()
  await page.keyboard.press('Escape')
  await button(page, '阅读设置').click()
  await Promise.all([page.waitForResponse('**/reader/drawer/*'), sendPref()])
  expect(await drawer.getByRole('radio', { name: '1', exact: true }).isChecked()).toBe(true)

  const releaseModel = await holdReplies(page, '**/reader/model')
  await button(drawer, /更换/).click()
  await drawer.getByRole('radio', { name: '长夜' }).click()
  await page.keyboard.press('Escape')
  await readAnswer(page, () => sendTurn(page, '走吧'))
  await expectToast(page, '已换成 长夜', releaseModel)
  expect(await passages(page).count()).toBe(5)
})

test('a visitor who taps a role is offered the login, and then chooses a doll', async () => {
  const { page, service } = await openApp({
    route: `/${playRoute}?storyId=5900`,
    signedIn: false,
    prepare: async (_, service) => addStory(service),
  })
  await button(page, '选娃扮演').first().click()
  await button(page, '登录').click()
  await signInByEmail(page, service, service.user.email)
  await button(dialog(page, '谁来演「售票员」'), /^月见/).click()
  await page.getByText('88%').waitFor()
})

test('a passage is rolled again, stepped back, read aloud, edited and deleted', async () => {
  const { page, service } = await openPlay(['你好'])
  const [turn, answer] = [passages(page).nth(1), passages(page).nth(2)]
  const first = await answer.textContent()
  await readAnswer(page, () => button(page, '重新生成这一段').click())
  expect(await answer.textContent()).not.toBe(first)
  await button(page, '上一版').click()
  await page.getByText('1 / 2').waitFor()
  expect(await answer.textContent()).toBe(first)

  await button(page, '朗读').click()
  await button(page, '停止朗读').click()
  expect(requestsTo(service, 'POST /app/story/reader/message/{messageId}/speak')[0].query).toEqual({
    perCharacter: 'true',
  })
  service.next('POST /app/story/reader/message/{messageId}/speak', { data: { clips: [{ audio: '' }] } })
  await tapFor(button(page, '朗读'), '朗读失败，稍后再试')

  const editor = dialog(page, /^编辑这一/)
  await turn.click({ button: 'right' })
  await button(page, /^编辑这一句/).click()
  await editor.getByRole('textbox').fill('晚上好')
  service.next('POST /app/story/reader/message/edit', { code: 500, msg: '服务忙' })
  await tapFor(button(editor, '保存'), '服务忙')
  await readAnswer(page, () => button(editor, '保存').click())
  expect(await turn.textContent()).toBe('晚上好')

  const played = await page.evaluateHandle(() => {
    const elements: HTMLMediaElement[] = []
    HTMLMediaElement.prototype.play = async function () {
      elements.push(this)
    }
    return elements
  })
  await button(page, '朗读').click()
  await button(page, '停止朗读').waitFor()
  await answer.click({ button: 'right' })
  await button(page, /^删除这一段/).click()
  await button(page, '确定删除').click()
  await expect.poll(() => passages(page).count()).toBe(2)
  expect(await played.evaluate(elements => elements.map(audio => audio.src.startsWith('data:')))).toEqual([
    false,
  ])
})

test('a passage of more than 1200 characters is edited whole after a long press', async () => {
  const { page, service } = await openPlay(['长'.repeat(1300)])
  await passages(page).nth(1).hover()
  await page.mouse.down()
  await page.clock.runFor(1500)
  await page.mouse.up()
  await button(page, /^编辑这一句/).click()
  await page.getByText('1300 / 1300 字').waitFor()
  await readAnswer(page, () => button(page, '保存').click())
  expect(bodiesOf(service, 'POST /app/story/reader/message/edit')[0].content).toHaveLength(1300)
})

test('the list follows its end unless the reader has scrolled away, and back closes one layer at a time', async () => {
  const { page } = await openPlay(['一', '二', '三', '四', '五', '六'], { chapters: [] })
  const list = page.getByRole('log')
  const distance = () =>
    list.evaluate(area => Math.round(area.scrollHeight - area.scrollTop - area.clientHeight))
  const mask = () => list.evaluate(area => getComputedStyle(area).webkitMaskImage)
  await expect.poll(distance).toBe(0)
  expect([await list.getByText('旧车票').count(), await page.getByRole('progressbar').count()]).toEqual([
    1, 0,
  ])
  expect(await mask()).toContain('gradient')

  await list.evaluate(area => area.scrollBy(0, -300))
  await button(page, '回到最新消息').waitFor()
  await composer(page).focus()
  await page.setViewportSize({ width: 390, height: 500 }) // the keyboard
  await expect.poll(distance).toBe(0)
  expect(await mask()).toBe('none')
  await page.setViewportSize({ width: 390, height: 844 })

  await button(page, '灵感').click()
  await button(page, /这样会不会好一点/).click()
  expect(await composer(page).inputValue()).toBe('（往旁边挪了半步，替她挡住风）\n「这样会不会好一点？」')
  await button(page, '灵感').click()
  await button(page, '阅读设置').click()
  for (const layer of [dialog(page, '阅读设置'), page.getByRole('region', { name: '灵感' }), list]) {
    await layer.waitFor()
    await swipeFrom(page, 20, 300, 90, 20)
    await layer.waitFor({ state: 'detached' })
  }
})

test('the drawer saves the look and keeps member features from others', async () => {
  const { page, service } = await openPlay(['一', '二'])
  const drawer = dialog(page, '阅读设置')
  readerPrefOf(service).lineMode = 'loose'
  await button(page, '阅读设置').click()
  await drawer.getByRole('radio', { name: '宽松', checked: true }).waitFor()
  const release = await holdRequests(page, '**/reader/pref', 1)
  for (const name of ['1', '5']) await drawer.getByRole('radio', { name, exact: true }).click()
  release()
  await drawer.getByRole('slider').fill('80')
  await button(drawer, '半屏').click()
  await expect
    .poll(() => bodiesOf(service, 'POST /app/story/reader/pref'))
    .toEqual([{ fontScale: 1 }, { fontScale: 5 }, { backgroundDepth: 80 }])
  expect(await page.evaluate(() => JSON.parse(localStorage.story_read_pref as string) as object)).toEqual({
    fontScale: 5,
    lineMode: 'loose',
    typeSpeed: 3,
    backgroundDepth: 80,
    textFullscreen: true,
  })

  service.next('POST /app/story/reader/pref', { code: 500 })
  await tapFor(drawer.getByRole('switch', { name: '瓦片消耗' }), '设置失败，请稍后重试')
  await drawer.getByRole('switch', { name: '瓦片消耗', checked: false }).waitFor()
  await drawer.getByRole('group', { name: '组件显示' }).getByRole('switch').click()
  await page.getByText('旧车票').waitFor({ state: 'detached' })

  await button(drawer, /更换/).click()
  await tapFor(drawer.getByRole('radio', { name: '星河' }), '这是会员专属的叙事模型')
  await tapFor(drawer.getByRole('radio', { name: '长夜' }), '已换成 长夜')
  await button(drawer, /^朗读音色/).click()
  await tapFor(button(page, '用这个音色朗读'), '朗读音色是会员功能')
  await page.keyboard.press('Escape')
  await button(drawer, /作者的背景/).click()
  await button(page, '去开通').click()
  await waitForPage(page, 'pages/member/index')

  grantMembership(service, 1)
  await button(topPage(page), '返回').click()
  await button(page, '阅读设置').click()
  await button(drawer, /更换/).click()
  await drawer.getByText('解锁').waitFor({ state: 'detached' })
  await button(drawer, /作者的背景/).click()
  await expectToast(page, '背景换好了', () => pickFromAlbum(page, 'public/static/wa/tile.png'))
  await tapFor(button(drawer, '还原作者背景'), '已还原作者背景')
  await button(drawer, /^朗读音色/).click()
  await button(page, /^糖霜/).click()
  await page.getByRole('radio', { name: '1.3×' }).click()
  await tapFor(button(page, '用这个音色朗读'), '已设为朗读音色')
  expect(readerPrefOf(service)).toMatchObject({ ttsVoiceId: 'voice-candy', readSpeed: 125 })
})

test('the history leads to a past settlement; a finished play offers a new one', async () => {
  const { page } = await openApp({ route: `/${playRoute}?playId=6002` })
  await button(page, '阅读设置').click()
  await button(page, /本剧本读过的记录/).click()
  await button(page, '已完结 1').click()
  expect(await button(page, '接着读').count()).toBe(0)
  await button(page, '看结算').click()
  await page.getByText('这一章已经结算过').waitFor()
  expect(await button(page, /改写|收进记忆/).count()).toBe(0)

  await button(topPage(page), '返回').click()
  await button(page, '阅读设置').click()
  await button(page, /完结当前剧本/).click()
  await button(page, '确定完结').click()
  await button(page, '前往新篇章').click()
  await page.getByText('开场散文').waitFor()
})

test('a settlement ends the typing, outlasts a reload and is saved once although its reply is lost', async () => {
  const { page, service } = await openPlay(['一', '二'])
  const commit = 'POST /app/story/reader/settle/commit'
  await sendTurn(page, '三')
  const typing = page.locator('article[aria-busy=true]')
  await typing.waitFor()
  await button(page, '本章到这里，去结算').click()
  await button(page, '改写').first().click()
  expect(await typing.count()).toBe(0)
  await topPage(page).getByRole('textbox').fill('一起等到了车')
  await page.reload()
  await page.getByText('一起等到了车').waitFor()
  await button(topPage(page), '返回').click()
  await button(page, '继续编辑').click()
  service.next(commit, { lose: true })
  await button(page, /收进记忆/).click()
  await page.getByRole('heading', { name: '终点' }).waitFor()
  expect(bodiesOf(service, commit)).toMatchObject([{ items: [{ text: '一起等到了车' }, {}, {}] }])
})

test('memories rewritten before a restart are not kept for the next chapter', async () => {
  const { page, service } = await openPlay(['一', '二', '三'])
  await button(page, '本章到这里，去结算').click()
  await button(page, '改写').first().click()
  await topPage(page).getByRole('textbox').fill('一起等到了车')
  const [play] = storyPlaysOf(service).plays
  settleChapter(service, play, { choice: 'kept', items: [] }) // by another device
  while (play.status === 'playing') playTurn(service, play, '到站')
  await page.reload()
  await page.getByText('第 2 章').waitFor()
  expect(await page.getByText('一起等到了车').count()).toBe(0)
  await button(topPage(page), '返回').click()
  await waitForPage(page, playRoute)
})

test('suggestions that the end of the chapter has hidden do not take the back press', async () => {
  const { page } = await openPlay(['一'])
  await button(page, '灵感').click()
  await button(page, '阅读设置').click()
  await button(page, /提前结束这一章/).click()
  await button(page, '结束并去结算').click()
  await dialog(page, '阅读设置').waitFor({ state: 'detached' })
  await page.goBack()
  await waitForPage(page, 'pages/home/index/index')
})

test('a trial starts by itself, stays on the intro and survives a reload; its preview plays nothing', async () => {
  const { page, service } = await openApp({
    route: `/${playRoute}?storyId=5001&trial=1`,
    prepare: async (_, service) => service.next('POST /app/story/reader/trial/{storyId}', { code: 500 }),
  })
  await page.getByText('试跑没跑起来').waitFor()
  await button(page, '重试').click()
  await page.getByText('完整剧情设定').waitFor()
  expect(await button(page, /分享|评论|选娃扮演/).count()).toBe(0)
  await button(page, '刷新').click()
  await button(page.getByRole('dialog').or(page.getByRole('alertdialog')), '刷新').click()
  await expect.poll(() => storyPlaysOf(service).plays.filter(({ trial }) => trial)).toHaveLength(2)
  const { playId } = storyPlaysOf(service).plays[0]
  await page.waitForFunction(id => history.state.pages.at(-1).includes(`playId=${id}`), playId)
  await page.reload()
  await button(page, /下拉，续写这段散文/).click()
  await button(page, '阅读设置').click()
  await button(page, /看剧本/).click()
  await topPage(page).getByText('完整剧情设定').waitFor()
  expect(await topPage(page).getByText('开场散文').or(topPage(page).getByRole('textbox')).count()).toBe(0)
  expect(requestsTo(service, 'POST /app/story/reader/trial/{storyId}')).toHaveLength(3)
})
