import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { LocalService } from '../../service'
import { grantMembership } from '../../service/payment/membership'
import { appConfigOf, captchasOf } from '../../service/routes/user'
import { allStories } from '../../service/story/stories'
import type { Route } from '../../src/api/routes'
import { button, dialog, openApp, pickFromAlbum, tapFor, topPage, waitForPage } from '../support'
import { drag, signInByEmail } from '../support/captcha'
import { pictureFile } from '../support/pictures'
import { chooseCloneFile } from '../voice-studio/support'

const editor = 'pages/world/story/editor/index'
const upload = 'POST /app/story/upload-cover'
const expired = { code: 401, msg: '登录已过期' }

const title = (page: Page) => topPage(page).getByRole('textbox', { name: '标题', exact: true })
const acceptOffer = (page: Page) => button(dialog(page, '请先登录'), '登录').click()

async function signInAgain(page: Page, service: LocalService, returnsTo: string) {
  await acceptOffer(page)
  await signInByEmail(page, service, service.user.email)
  await waitForPage(page, returnsTo)
}

test('the story editor’s generators and uploads offer the login, and go on where they were', async () => {
  const { page, service } = await openApp({
    route: `/${editor}?id=5001`,
    prepare: async (_, service) => grantMembership(service, 1),
  })
  async function expireAt(call: Route, step: () => Promise<unknown>, returnsTo = editor) {
    service.next(call, expired)
    await step()
    await signInAgain(page, service, returnsTo)
  }
  await title(page).fill('写了很久')

  await button(page, '生成图片').click()
  await dialog(page, '生成剧本图文').getByRole('img', { name: '信笺长文' }).waitFor()
  await expireAt(upload, () => button(page, '生成并使用').click())
  await tapFor(button(page, '生成并使用'), '背景图已生成')

  await button(page, '背景相片').click()
  await pickFromAlbum(page, pictureFile())
  await page.getByRole('img', { name: /裁剪|编辑/ }).waitFor()
  const confirmCrop = () => button(topPage(page), '确认').click()
  await expireAt(upload, confirmCrop, 'pages/world/story/cover-crop/index')
  await confirmCrop()
  await waitForPage(page, editor)

  await page
    .getByRole('textbox', { name: '卡片用法（可选）' })
    .fill('<Map>\n<Loc>62,38</Loc>\n<Place>码头</Place>\n</Map>')
  await expireAt(upload, async () => {
    await button(page, '上传图片').click()
    await pickFromAlbum(page, pictureFile())
  })

  await button(page, '生成').first().click()
  const sheet = dialog(page, '智能生成卡片用法')
  await sheet.getByRole('textbox').fill('每章一张线索卡')
  await expireAt('POST /app/story/card-usage/generate', () => button(sheet, '生成').click())
  expect(await sheet.getByRole('textbox').inputValue()).toBe('每章一张线索卡')
  await page.goBack()

  await tapFor(button(page, '存草稿'), '已存草稿')
  expect(allStories(service).find(({ id }) => id === 5001)!.title).toBe('写了很久')
})

test('a visitor’s story outlasts the registration of an account', async () => {
  const { page, service, followLink } = await openApp({
    route: `/${editor}?engine=chapter-beat`,
    signedIn: false,
    storage: { hasWatchedNewUserOnboarding: true },
    prepare: async (_, service) =>
      Object.assign(appConfigOf(service).pubConfig, { allowUserRegister: true, enableMobileRegister: false }),
  })
  await title(page).fill('写了很久')
  await button(page, '存草稿').click()
  await acceptOffer(page)
  await waitForPage(page, 'pages/auth/login/index')
  await followLink('/pages/auth/register/index')
  await waitForPage(page, 'pages/auth/register/index')
  const form = topPage(page)
  await form.getByPlaceholder('请输入用户名或邮箱').fill('yuejian')
  await form.getByPlaceholder(/请输入新密码/).fill('Porcelain-7')
  await form.getByPlaceholder(/请确认新密码/).fill('Porcelain-7')
  await form.getByRole('checkbox').click()
  const { pictureCodes } = captchasOf(service)
  await expect.poll(() => pictureCodes.size).toBe(1)
  await form.getByPlaceholder('请输入验证码').fill([...pictureCodes.values()][0])
  await button(form, '注册').click()
  await waitForPage(page, 'pages/auth/login/index')
  captchasOf(service).puzzleTypes = ['SLIDER']
  await form.getByRole('tab', { name: /密码/ }).click()
  await form.getByPlaceholder('请输入用户名或邮箱').fill('yuejian')
  await form.getByPlaceholder('请输入密码').fill('Porcelain-7')
  await form.getByRole('checkbox').click()
  await button(form, '登录').click()
  await drag(page, service)
  await waitForPage(page, editor)
  expect(await title(page).inputValue()).toBe('写了很久')
})

test('a voice clone keeps its audio over the login', async () => {
  const { page, service } = await openApp({ route: '/pages/sound/vud/clone?id=4002' })
  await chooseCloneFile(page)
  service.next('POST /userVoice', expired)
  for (const name of ['下一步', '确认并上传', '开始克隆']) await button(page, name).click()
  await signInAgain(page, service, 'pages/sound/vud/clone')
  for (const name of ['确认并上传', '开始克隆']) await button(page, name).click()
  await page.getByText('试听并保存').waitFor()
})

test('a voice design offers the login again after it was declined, and keeps its description', async () => {
  const { page, service } = await openApp({ route: '/pages/sound/vud/design?id=4002' })
  await button(page, /^软糯甜美/).click()
  service.next('POST /userVoice/design', expired)
  await button(page, '生成试听音色').click()
  await button(dialog(page, '请先登录'), '取消').click()
  await button(page, '生成试听音色').click()
  await signInAgain(page, service, 'pages/sound/vud/design')
  await button(page, '生成试听音色').click()
  await page.getByText('第 1 版').waitFor()
})

test.each<[string, Route, string?]>([
  ['pages/user/identityAuth/index', 'GET /user/identity-auth/status'],
  ['pages/user/guardian/index', 'GET /user/identity-auth/status'],
  ['pages/world/call/index?agentId=2001', 'POST /app/chat/call/prepare', 'pages/world/chat/index'],
])('%s offers the login on opening', async (route, call, returnsTo = route) => {
  const { page, service, go } = await openApp({ route: '/pages/help/index' })
  await waitForPage(page, 'pages/help/index')
  service.next(call, expired)
  await go(`/${route}`)
  await signInAgain(page, service, returnsTo)
})
