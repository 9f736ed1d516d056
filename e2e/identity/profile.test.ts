/*
 * Tests the two places where a profile is edited, the profile editor and the user centre, together
 * with changing the password and cancelling the account. The user record in the service is
 * adjusted before the page opens, and the tests compare what was sent, what the service stored and
 * what the browser keeps. Much of it concerns failure: a refused save must not lose input, and a
 * picture must not carry unfinished edits along. Cancelling the account comes last, with a refusal
 * and an unclear answer before it succeeds.
 */
import { expect, test } from 'vitest'
import type { User } from '../../service/state'
import { bodiesOf, button, expectToast, openApp } from '../support'
import { animationFile, heicFile } from '../support/pictures'
import { choosePicture } from './support'

const editor = '/pages/user/profile/index'
const centre = '/pages/settings/userCenter/index'
/**
 * Merges the given fields into the service's user before the page loads, so its first request
 * already returns them.
 */
const openWith = (user: Partial<User>, route = editor) =>
  openApp({ route, prepare: async (_, service) => Object.assign(service.user, user) })

test('edits are checked, kept after a refusal, saved and announced', async () => {
  const { page, service } = await openWith({
    nickname: 'lizi',
    birthday: '1962-05-02 00:00:00',
    levelAlias: '初遇',
  })
  // A nickname equal to the user name counts as not chosen, which is why the page shows 未定名 and
  // the first save asks for one.
  await page.getByText('未定名 (初遇)').waitFor()
  await button(page, '编辑').click()
  const save = () => button(page, '保存').click()
  await expectToast(page, '请输入昵称', save)
  await page.getByLabel('昵称').fill(' 小栗 ')
  await page.getByRole('radio', { name: '女' }).click()
  // The stored birthday includes a time, but the button shows the date alone. Confirming the
  // picker without a change must keep that date.
  await button(page, '1962-05-02').click()
  await page.getByRole('dialog').getByRole('button', { name: '完成' }).click()
  service.next('PUT /user/profile', { code: 500, msg: '昵称含有敏感词' })
  await expectToast(page, '昵称含有敏感词', save)
  await save()
  await page.getByText('小栗 (初遇)').waitFor()

  // Index 0 is the refused attempt and index 1 the accepted one. The name is trimmed and the
  // birthday is sent without its time.
  expect(bodiesOf(service, 'PUT /user/profile')[1]).toEqual({
    nickname: '小栗',
    sex: 2,
    birthday: '1962-05-02',
    hobbies: '',
    bio: '',
    avatar: '',
    backgroundUrl: '',
  })
  // The copy in browser storage must follow the save too, or pages that read it would show the old
  // name.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('userInfo'))).toContain('小栗')
})

test.each([editor, centre])('%s sends nothing before the profile has loaded', async route => {
  const { page, service } = await openApp({
    route,
    // Just the first load fails, so the retry button can succeed later.
    prepare: async (_, service) => service.next('GET /user/info', { code: 500 }),
  })
  await button(page, '重试').waitFor()
  // Without a loaded profile this click must open nothing; a save from here could overwrite the
  // real data with blanks.
  await button(page, '更换头像').click()
  await button(page, '重试').click() // no sheet covers it
  await button(page, '编辑').waitFor()
  expect(bodiesOf(service, 'PUT /user/profile')).toEqual([])
})

test('a new picture takes no edits along, and a failed reset keeps the background', async () => {
  const { page, service } = await openWith({ backgroundUrl: 'photos/snow.svg' })
  await button(page, '编辑').click()
  await page.getByLabel('个人简介').fill('喜欢雨天')
  await expectToast(page, '头像更新成功', () => choosePicture(button(page, '更换头像')))
  // The picture is stored at once, while the unsaved text stays out of the service and, as the
  // next line checks, in its field.
  expect(service.user).toMatchObject({ nickname: '栗子', bio: '', avatar: expect.stringMatching(/^user\//) })
  expect(await page.getByLabel('个人简介').inputValue()).toBe('喜欢雨天')

  async function reset() {
    await button(page, '更换背景').click()
    await button(page, '恢复默认背景').click()
    await button(page, '确认').click()
  }
  // The first reset is refused and must leave the background image on the page. The second one
  // goes through and clears it.
  service.next('PUT /user/profile', { code: 500 })
  await expectToast(page, '保存失败', reset)
  await page.getByRole('img', { name: '主页背景' }).waitFor()
  await expectToast(page, '已恢复默认背景', reset)
  expect(service.user.backgroundUrl).toBe('')
})

test('a half-written profile comes back after a reload beside its pictures', async () => {
  const { page } = await openWith({ avatar: 'photos/snow.svg', backgroundUrl: 'photos/snow.svg' })
  await button(page, '编辑').click()
  await page.getByLabel('个人简介').fill('喜欢雨天')
  await page.reload()
  // The text was never saved, so it can come back only from a draft kept in the browser. The check
  // polls because the form fills in after loading.
  await expect.poll(() => page.getByLabel('个人简介').inputValue()).toBe('喜欢雨天')
  await page.getByRole('img', { name: '主页背景' }).waitFor()
  await button(page, '更换头像').locator('img').waitFor()
})

test('an unreadable picture changes nothing, and an animated one stays animated', async () => {
  const { page, service } = await openWith({ avatar: 'photos/snow.svg' })
  const avatar = button(page, '更换头像')
  // The picture is turned down before the profile is touched, so the old avatar stays.
  await expectToast(page, '1 张图片无法读取', () => choosePicture(avatar, heicFile))
  expect(service.user.avatar).toBe('photos/snow.svg')
  await expectToast(page, '头像更新成功', () => choosePicture(avatar, animationFile('webp', 5000)))
  // The stored type is still WebP; converting the file to a still format would lose the animation.
  expect(service.files.get(service.user.avatar!)?.type).toBe('image/webp')
})

test('cancelling drops a refused picture', async () => {
  const { page, service } = await openApp({ route: editor })
  const avatar = button(page, '更换头像')
  await button(page, '编辑').click()
  service.next('PUT /user/profile', { code: 500 })
  // The picture is chosen in edit mode and its save is refused, which leaves it as an unsaved
  // change for the cancel to drop.
  await expectToast(page, '保存失败', () => choosePicture(avatar))
  await button(page, '取消').click()
  await avatar.getByText('头像').waitFor()
})

test('the user centre fills in its defaults, cancels without a request and sends the whole form', async () => {
  const { page, service } = await openWith({ nickname: '' }, centre)
  await button(page, '编辑').click()
  await page.getByLabel('昵称').fill('别的名字')
  await button(page, '取消').click()
  // With an empty nickname the page falls back to the user name, and the text typed before the
  // cancel is gone.
  await page.getByText('lizi (当前无等级)').waitFor()
  // A single profile request shows that the cancel restored the old values without asking the
  // service again.
  expect(bodiesOf(service, 'GET /user/info')).toHaveLength(1)

  await button(page, '编辑').click()
  // Twelve characters are typed and the field keeps ten, so the body further down holds
  // 0123456789.
  await page.getByLabel('个人简介').pressSequentially('0123456789ab')
  await choosePicture(button(page, '更换背景'))
  // Choosing a background sends the whole form and ends the editing, which brings this button
  // back.
  await button(page, '编辑').waitFor()
  expect(bodiesOf(service, 'PUT /user/profile')).toMatchObject([
    { username: 'lizi', nickname: 'lizi', sex: '1', bio: '0123456789', levelAlias: '' },
  ])
})

test('the password is changed in the editor, which the user page opens', async () => {
  const { page, service } = await openApp()
  await button(page, '我的').click()
  await button(page, '编辑资料').click()
  await button(page, '修改密码').click()
  const fields = page.getByRole('dialog').locator('input')
  // The fields take the current password, then the new one twice.
  for (const [index, text] of ['quenvale', 'Porcelain-7', 'Porcelain-7'].entries())
    await fields.nth(index).fill(text)
  await button(page, '确认').click()
  await expect.poll(() => service.user.password).toBe('Porcelain-7')
})

test('cancelling the account needs the keyword, typed above the keyboard, and ends every login', async () => {
  // Drafts of two accounts on the same device. Cancelling 1001 must remove its own and leave that
  // of 1002.
  const unsaved = ['1001', '1002'].map(owner => ({
    key: owner,
    owner,
    engine: 'otome',
    script: {},
    base: '',
  }))
  const { page, service } = await openApp({
    route: editor,
    storage: { 'story:unsaved': unsaved, qvl_cal_bg_img: 'saved/1' },
  })
  // The key is passed as an argument because the callback runs in the browser and cannot see the
  // test's variables.
  const stored = (key: string) => page.evaluate(key => JSON.parse(localStorage[key]) as unknown, key)
  const field = page.getByLabel('以确认注销当前账号')
  async function confirmWith(text: string) {
    await field.fill(text)
    await field.press('Enter')
  }
  await button(page, '注销账号').click()
  // A space inside the keyword is refused, whereas the spaces around it in the last attempt are
  // accepted.
  await expectToast(page, '后再注销账号', () => confirmWith('确 认'))
  service.next('POST /user/canal', { code: 500 })
  await expectToast(page, '注销失败', () => confirmWith('确认'))
  await field.waitFor({ state: 'detached' })

  await button(page, '注销账号').click()
  // A reply without a code proves neither success nor failure, so the user must not be signed out.
  // The route answers in place of the service, so the account still exists for the final attempt.
  await page.route('**/user/canal', route => route.fulfill({ json: {} }), { times: 1 })
  await expectToast(page, '结果未知', () => confirmWith('确认'))
  await field.waitFor({ state: 'detached' })

  await button(page, '注销账号').click()
  expect(await field.inputValue()).toBe('')
  // The low window leaves about as little room as an open keyboard would.
  await page.setViewportSize({ width: 320, height: 300 })
  // Looks up the element drawn just inside the lower left corner of the field; anything lying over
  // it would be returned instead.
  const isUncovered = (input: Element) => {
    const { left, bottom } = input.getBoundingClientRect()
    return document.elementFromPoint(left + 4, bottom - 4) === input
  }
  await expect.poll(() => field.evaluate(isUncovered)).toBe(true)
  await confirmWith(' 确认 ')
  await page.waitForURL(/auth\/login/)
  // One history entry is left, so going back cannot reopen a page of the cancelled account, and
  // the token is gone.
  expect(await page.evaluate(() => [history.state.pages.length, localStorage.token])).toEqual([1, undefined])
  await expect.poll(() => stored('story:unsaved')).toMatchObject([{ owner: '1002' }])
  await expect.poll(() => stored('qvl_cal_bg_img')).toBe('')

  // Asks the service directly, past the app: the old phone number must no longer sign in.
  const signIn = await page.request.post(`http://localhost:${service.port}/chat/user/captchaLoginRegister`, {
    data: { type: 'phone', username: service.user.mobile, mobileCaptcha: '123456' },
  })
  expect(await signIn.json()).toMatchObject({ msg: '该账号已注销' })
})
