import { rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { chatsOf } from '../../service/chat/history'
import { devicesOf } from '../../service/routes/device'
import { bodiesOf, chooseFiles, openApp, waitForPage } from '../support'

const toast = (page: Page, text: string) => page.locator('.app-toast').getByText(text).waitFor()

// ---- the dialog of the home page ---------------------------------------------------------------------------

async function openDialog() {
  const app = await openApp()
  await app.page.getByRole('button', { name: '新娃到家' }).click()
  return { ...app, dialog: app.page.getByRole('dialog') }
}

async function chooseCode(dialog: Locator) {
  await dialog.getByRole('textbox').fill('小满')
  await dialog.getByText('暂不绑定设备').click()
  await dialog.getByRole('radio', { name: '验证码绑定' }).click()
  await dialog.getByText('下一步').click()
}

test('a doll is created with a name alone, and only once', async () => {
  const { page, service, dialog } = await openDialog()
  const name = dialog.getByRole('textbox')
  await name.fill('   ')
  await name.press('Enter')
  expect(await dialog.getByText('请先填写名称').isDisabled()).toBe(true)
  await name.fill('小满')
  service.next('POST /agent', { code: 500, msg: '服务忙' })
  await name.press('Enter')
  await toast(page, '服务忙')
  service.next('POST /agent', { delay: 300 })
  await name.press('Enter')
  await name.press('Enter')
  await page.locator('h1', { hasText: '小满' }).waitFor()
  expect(bodiesOf(service, 'POST /agent')).toHaveLength(2)

  await page.getByRole('button', { name: '新娃到家' }).click()
  expect(await name.inputValue()).toBe('')
})

test('a device is bound by a pasted code', async () => {
  const { page, service, dialog } = await openDialog()
  await chooseCode(dialog)
  const bind = dialog.getByRole('button', { name: '立即绑定' })
  await dialog.getByRole('textbox').fill('99a9 99')
  expect(await bind.isDisabled()).toBe(true)
  await dialog.getByRole('textbox').fill('999999')
  await bind.click()
  await toast(page, '验证码不正确或已过期')
  await page.mouse.click(10, 400) // beside the card
  await dialog.getByRole('textbox').fill('12a34 5678')
  await bind.click()
  await page.locator('h1', { hasText: '小满' }).waitFor()
  expect(bodiesOf(service, 'POST /agent').at(-1)).toEqual({ agentName: '小满', deviceCode: '123456' })
  expect(devicesOf(service).at(-1)!.agentId).toBe(allAgents(service).at(-1)!.agentId)
})

test('the back button leads from the code to the name, then out of the dialog', async () => {
  const { page, dialog } = await openDialog()
  await chooseCode(dialog)
  await dialog.getByText('立即绑定').waitFor()
  await page.goBack()
  await dialog.getByText('下一步').waitFor()
  expect(await dialog.getByRole('textbox').inputValue()).toBe('小满')
  await page.goBack()
  await dialog.waitFor({ state: 'detached' })
})

test.each([
  [{ limit: 3, member: false, memberLimit: 20 }, /最多养 3 只娃.*最多可以养 20 只/, '去开通'],
  [{ limit: 20, member: true }, /最多可以养 20 只娃/, '确认'],
])('the doll limit is explained, with a link to membership for non-members', async (data, text, answer) => {
  const { page, service, dialog } = await openDialog()
  service.next('POST /agent', { code: 55008, msg: '住满了' })
  service.next('GET /agent/quota', { data })
  await dialog.getByRole('textbox').fill('小满')
  await dialog.getByText('确认创建').click()
  await page.getByText(text).waitFor()
  await page.getByRole('button', { name: answer }).click()
  const top = data.member ? 'pages/home/index/index' : 'pages/member/index'
  await waitForPage(page, top)
})

// ---- the import page ---------------------------------------------------------------------------------------

const importPage = '/pages/auth/import/index'
const history = (name = '聊天.txt', text = '# 小满\n用户：在吗\n智能体：在呀\n# 阿迟\n用户：早') => ({
  name,
  mimeType: '',
  buffer: Buffer.from(text),
})

async function fillIn(page: Page, file = history()) {
  await chooseFiles(page.getByText('点击添加聊天记录文件'), file)
  await page.getByPlaceholder('TA 的名字，最多 10 个字').fill('小满')
  await page.getByText('让 TA 在Quenvale醒来').click()
}

test('an import started while signed out continues after the login', async () => {
  const { page, service } = await openApp({
    route: importPage,
    signedIn: false,
    storage: { inviteCode: 'QV7' },
  })
  await page.getByText('让 TA 在Quenvale醒来').click()
  await toast(page, '请先添加聊天记录文件')
  await page.getByPlaceholder(/写写 TA 的性格/).fill(' 怕冷 ')
  await fillIn(page)
  const login = page.getByRole('button', { name: '登录', exact: true })
  await login.click()
  await toast(page, '请先阅读并勾选')
  await page.getByRole('dialog').getByRole('checkbox').click()
  await page.getByPlaceholder('请输入手机号码').fill('13900139000')
  await page.getByPlaceholder('请输入验证码').fill('123456')
  await login.click()

  await page.getByText('确认导入（2）').click()
  await page.locator('h1', { hasText: '小满' }).waitFor()
  const doll = allAgents(service).at(-1)!
  expect(doll).toMatchObject({ agentName: '小满', systemPrompt: '怕冷' })
  expect(chatsOf({ state: service.state, user: service.state.users.at(-1)! }).sessions).toMatchObject([
    { agentId: doll.agentId },
    { agentId: doll.agentId },
  ])
  expect(bodiesOf(service, 'POST /user/captchaLoginRegister')[0].inviteCode).toBe('QV7')
  expect(await page.evaluate(() => localStorage.getItem('inviteCode'))).toBeNull()
})

test('only the chosen conversations are imported, into the doll that the first attempt created', async () => {
  const { page, service } = await openApp({ route: importPage })
  await fillIn(page, history('日记.txt', '今天下雪了。'))
  await toast(page, '未解析到有效聊天记录')
  await page.reload()
  await fillIn(page)
  const chosen = page.getByRole('checkbox')
  await chosen.nth(0).click()
  await page.getByText('确认导入（0）').click()
  await toast(page, '请选择要导入的智能体')
  await chosen.nth(2).click()
  service.next('POST /agent/{agentId}/chat-history/import', { code: 500, msg: '服务忙' })
  await page.getByText('确认导入（1）').click()
  await toast(page, '服务忙')
  await page.getByText('确认导入（1）').click()
  await page.getByText('导入成功').waitFor()

  expect(bodiesOf(service, 'POST /agent')).toHaveLength(1)
  const doll = allAgents(service).at(-1)!
  const sessions = chatsOf(service).sessions.filter(({ agentId }) => agentId === doll.agentId)
  expect(sessions.map(({ rows }) => rows.map(row => row.content))).toEqual([['早']])
})

test('a history is imported into an existing doll', async () => {
  const { page, service } = await openApp({ route: `${importPage}?agentId=2001` })
  await chooseFiles(page.getByText('点击添加聊天记录文件'), history())
  expect(await page.getByPlaceholder('TA 的名字，最多 10 个字').count()).toBe(0)
  await page.getByText('导入到 TA 的记忆').click()
  await page.getByText('确认导入（2）').click()
  await waitForPage(page, 'pages/home/index/index')
  expect(bodiesOf(service, 'POST /agent')).toHaveLength(0)
  expect(chatsOf(service).sessions[0]).toMatchObject({ agentId: '2001', rows: [{ content: '早' }] })
})

test('an unreadable file is refused with a message, and the last valid one is kept', async () => {
  const { page } = await openApp({ route: importPage })
  await fillIn(page, history('聊天.rar'))
  await toast(page, '这种文件暂时读不了')
  await chooseFiles(page.getByText('点击添加聊天记录文件'), history('照片.png'))
  await toast(page, '不支持的文件格式')
  await page.getByText('聊天.rar').waitFor()

  const name = `history-${process.pid}.txt`
  const path = join(tmpdir(), name)
  writeFileSync(path, '用户：在吗')
  await chooseFiles(page.getByText('点击添加聊天记录文件'), path)
  await page.getByText(name).waitFor()
  rmSync(path)
  await page.getByText('让 TA 在Quenvale醒来').click()
  await toast(page, '文件已无法读取，请重新选择')
})
