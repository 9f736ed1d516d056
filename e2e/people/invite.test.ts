import { expect, test } from 'vitest'
import { inviteCodeOf, invitationsOf } from '../../service/account/invitations'
import { appConfigOf } from '../../service/routes/user'
import { bodiesOf, button, dialog, openApp, tapFor } from '../support'
import { openAsFriend, ownPage, savePicture } from './support'

const invitePage = `${ownPage}?invite=1`

test("the poster carries the invite link, and a friend who enters the code appears in the owner's records", async () => {
  const { page, service } = await openApp({ link: invitePage })
  await page.getByText('还差 2 人达成当前目标').waitFor()
  await button(page, '现在去邀请').click()
  await button(page, '保存图片').click()
  const poster = await savePicture(button(page, '保存海报'))
  expect(poster).toMatchObject({ width: 1200, height: 1364 })
  expect(poster.link).toContain('inviteCode=QVWA1001')
  await page.goBack()

  const { page: friend } = await openAsFriend(service, { link: invitePage })
  const code = friend.getByRole('textbox')
  const confirm = button(friend, '确认绑定')
  await button(friend, '填写邀请码').click()
  await code.fill('qvwa-10 0')
  expect([await code.inputValue(), await confirm.isDisabled()]).toEqual(['QVWA100', true])
  await code.fill('qvwa1002xy')
  await confirm.click()
  await friend.getByText('不能填写自己的邀请码').waitFor()
  await button(friend, '重新输入').click()
  await friend.keyboard.type('qvwa1001')
  await friend.route('**/fillCode', route => route.abort(), { times: 1 })
  await tapFor(confirm, '网络连接失败')
  await confirm.click()
  await button(friend, '知道了').click()
  expect(bodiesOf(service, 'POST /invite/fillCode')).toEqual([
    { inviteCode: 'QVWA1002' },
    { inviteCode: 'QVWA1001' },
  ])

  await button(friend, '设置').click()
  await button(friend, '邀请好友').click()
  await tapFor(button(friend, '填写邀请码'), '你已填写过邀请码')

  await button(page, '查看邀请记录').click()
  await page.getByRole('dialog', { name: '邀请记录' }).getByText('阿迟').waitFor()
})

test('a user who has got an inviter on another device is told so', async () => {
  const { page, service } = await openApp({ link: invitePage })
  await button(page, '填写邀请码').click()
  const friend = service.state.users[1]
  invitationsOf(service).inviters.set(service.user.id, friend.id)
  await page.getByRole('textbox').fill(inviteCodeOf(friend))
  await page.keyboard.press('Enter')
  await dialog(page, '绑定失败').getByText('你已填写过邀请码').waitFor()
})

test("outside Chinese the app's own texts replace those of the service", async () => {
  const { page, service } = await openApp({ link: invitePage, locale: 'en-US' })
  const dialog = page.getByRole('dialog')
  await dialog.getByText('QVWA1001').waitFor()
  expect(await dialog.innerText()).not.toMatch(/\p{sc=Han}/u)
  await dialog.getByRole('button', { name: /enter.*code/i }).click()
  await page.getByRole('textbox').fill('NOBODY00')
  service.next('POST /invite/fillCode', { code: 404, msg: '邀请码不存在' })
  await page.keyboard.press('Enter')
  await dialog.getByText(/invalid/i).waitFor()
})

test('without invitations in the configuration neither the link nor the settings offer them', async () => {
  const { page, service } = await openApp({
    link: invitePage,
    prepare: async (_, service) => (appConfigOf(service).pubConfig.enableInvite = false),
  })
  await button(page, '设置').click()
  await button(page, '退出登录').waitFor()
  expect([await button(page, '邀请好友').count(), bodiesOf(service, 'GET /invite/info')]).toEqual([0, []])
})
