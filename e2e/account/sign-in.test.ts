import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { appConfigOf, captchasOf, oauthOf } from '../../service/routes/user'
import type { OauthPlugin } from '../../src/platform/oauth'
import { isOnline } from '../chat/support'
import { button, expectToast, openApp, requestsTo, tapFor, topPage, waitForPage } from '../support'
import { drag, replacePassword, signInByEmail, travelOf } from '../support/captcha'

const loginPage = '/pages/auth/login/index'
const stored = (page: Page, key: string) => page.evaluate(name => localStorage.getItem(name), key)

async function openSignedOut(route: string, options = {}) {
  const app = await openApp({ route, signedIn: false, ...options })
  captchasOf(app.service).puzzleTypes = ['SLIDER']
  return app
}

test('a new number signs up with a code and returns to the redirect page', async () => {
  const asked = encodeURIComponent('/pages/message/notice/index?id=1')
  const { page, service } = await openSignedOut(`${loginPage}?inviteCode=QV7&redirect=${asked}`)
  await page.getByPlaceholder('请输入手机号码').fill('１３９ 0013 9000')
  await page.getByText('发送验证码').click()
  await expectToast(page, '安全验证未通过，请重试', () => drag(page, service, 25))
  await page.getByText('发送验证码').click()
  await drag(page, service)
  await page.getByText(/^\d+秒后重试$/).waitFor()

  await page.getByPlaceholder('请输入验证码').fill('123456')
  const signUp = page.getByRole('button', { name: '登录/注册' })
  await tapFor(signUp, '请先同意协议和隐私政策')
  await page.getByRole('checkbox').click()
  await signUp.click()
  await waitForPage(page, 'pages/message/notice/index')
  expect(page.url()).toContain('id=1')
  expect(service.state.users.at(-1)!.mobile).toBe('+8613900139000')
  expect(service.log.findLast(call => call.route.endsWith('captchaLoginRegister'))!.body.inviteCode).toBe(
    'QV7',
  )
  expect(await stored(page, 'inviteCode')).toBeNull()
  await page.goBack()
  await waitForPage(page, 'pages/world/index/index')
})

test('a password login needs the captcha and survives a reload', async () => {
  const { page, service, go } = await openSignedOut(loginPage)
  await page.getByRole('button', { name: '邮箱' }).click()
  await page.getByPlaceholder('请输入用户名或邮箱').fill('demo@quenvale.test')
  await page.getByRole('checkbox').click()
  const signIn = async (password: string, missBy = 0) => {
    await page.getByPlaceholder('请输入密码').fill(password)
    await page.getByRole('button', { name: '登录', exact: true }).click()
    await drag(page, service, missBy)
  }
  await expectToast(page, '安全验证未通过，请重试', () => signIn('quenvale', -25))
  await expectToast(page, '账号或密码错误', () => signIn('wrong'))
  service.next('POST /user/captchaLoginRegister', { status: 401, code: 401, msg: '密码不对' })
  await expectToast(page, '密码不对', () => signIn('wrong'))
  await signIn('quenvale')
  await waitForPage(page, 'pages/home/index/index')

  const token = await stored(page, 'token')
  await page.reload()
  await waitForPage(page, 'pages/home/index/index')
  expect(await stored(page, 'token')).toBe(token)
  await go(loginPage)
  await expect.poll(() => requestsTo(service, 'GET /user/info').length).toBeGreaterThan(0)
  await waitForPage(page, 'pages/home/index/index')
})

test('an expired login opens the login page, not an empty home page', async () => {
  const { page } = await openApp({ storage: { token: 'expired' } })
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await waitForPage(page, 'pages/auth/login/index')
})

const ofDoll = '/pages/voiceprint/index?agentId=2001'

test.each([
  ['the same user', 'demo@quenvale.test', ['/', ofDoll]],
  ['another user', 'friend@quenvale.test', ['/']],
])('after an expired login, %s (%s) finds %j', async (_, email, pages) => {
  const { page, service } = await openApp({ route: ofDoll, storage: { token: 'expired' } })
  await button(topPage(page), '登录').click()
  await signInByEmail(page, service, email)
  await expect.poll(() => page.evaluate(() => history.state.pages)).toEqual(pages)
  await waitForPage(page, pages.at(-1) === '/' ? 'pages/home/index/index' : 'pages/voiceprint/index')
})

test('a chat whose login has expired offers the login, and connects again afterwards', async () => {
  const route = '/pages/world/chat/index?agentId=2001'
  const { page, service } = await openApp({ route, storage: { token: 'expired' } })
  await button(topPage(page), '登录').click()
  await signInByEmail(page, service, 'demo@quenvale.test')
  await isOnline(page)
})

test('a link cannot set through `redirect` what it may not set itself', async () => {
  const recharge = '/pages/wa/recharge/index'
  const redirect = encodeURIComponent(`${recharge}?productId=5`)
  const { page } = await openApp({ link: `${loginPage}?redirect=${redirect}` })
  await expect.poll(() => page.evaluate(() => history.state?.pages)).toEqual([recharge])
})

test('the captcha can be solved with the keyboard', async () => {
  const { page, service } = await openSignedOut(loginPage)
  await page.getByPlaceholder('请输入手机号码').fill('13900139000')
  await page.getByText('发送验证码').click()
  await page.getByRole('slider').focus()
  for (let offset = 0; offset < travelOf(service); offset += 3) await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  await page.getByText(/^\d+秒后重试$/).waitFor()
})

test('closing the captcha keeps the form', async () => {
  const { page } = await openSignedOut(loginPage)
  await page.getByText('手机密码登录').click()
  await page.getByPlaceholder('请输入手机号码').fill('13800138000')
  await page.getByPlaceholder('请输入密码').fill('quenvale')
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '关闭验证码' }).click()
  await page.getByRole('button', { name: '登录', exact: true }).waitFor()
  expect(await page.getByPlaceholder('请输入密码').inputValue()).toBe('quenvale')
})

test('a forgotten password is replaced', async () => {
  const { page, service } = await openSignedOut('/pages/auth/retrievePassword/index')
  await replacePassword(page, service, 'Porcelain-7')
  expect(service.user.password).toBe('Porcelain-7')
})

test('a user registers with a name when phone registration is off', async () => {
  const service = { allowUserRegister: true, enableMobileRegister: false }
  const { page, service: local, go } = await openSignedOut('/')
  Object.assign(appConfigOf(local).pubConfig, service)
  await go('/pages/auth/register/index')
  await page.getByPlaceholder('请输入用户名或邮箱').fill('yuejian')
  await page.getByPlaceholder(/请输入新密码/).fill('Porcelain-7')
  await page.getByPlaceholder(/请确认新密码/).fill('Porcelain-7')
  await page.getByRole('checkbox').click()
  const code = page.getByPlaceholder('请输入验证码')
  await code.fill('0000')
  const pictures = captchasOf(local).pictureCodes
  await tapFor(page.getByRole('button', { name: '注册' }), '图形验证码错误')
  await expect.poll(() => pictures.size).toBe(2)

  const picture = page.locator('img[width="104"]')
  const png =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  async function renew(width: number) {
    const before = await picture.getAttribute('src')
    await picture.click()
    await expect.poll(() => picture.getAttribute('src')).not.toBe(before)
    await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(width)
  }
  for (const body of [`data:image/png;base64,${png}`, Buffer.from(png, 'base64')]) {
    await page.route('**/user/captcha?*', route => route.fulfill({ body, contentType: 'text/plain' }), {
      times: 1,
    })
    await renew(1)
  }
  await renew(240)
  await code.fill([...pictures.values()].at(-1)!)
  await page.getByRole('button', { name: '注册' }).click()
  await waitForPage(page, 'pages/auth/login/index')
  expect(local.state.users.at(-1)).toMatchObject({ username: 'yuejian', password: 'Porcelain-7' })
})

test('an OAuth account is bound to an e-mail address and signs in', async () => {
  const { page, service } = await openSignedOut(loginPage, { phone: 'android' })
  await page.getByRole('button', { name: '其他方式登录' }).click()
  await page.getByRole('button', { name: '微信', exact: true }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await page.getByRole('dialog', { name: '模拟手机' }).getByRole('button', { name: '允许登录' }).click()
  await waitForPage(page, 'pages/auth/bindAccount/index')
  expect(await stored(page, 'token')).toBeNull()

  const bindPage = page.locator('[data-route="pages/auth/bindAccount/index"]')
  await bindPage.getByText('绑定邮箱').click()
  await bindPage.getByPlaceholder('请输入邮箱', { exact: true }).fill('moon@')
  for (const arrow of ['Down', 'Down', 'Down', 'Up', 'Up']) await page.keyboard.press(`Arrow${arrow}`)
  await page.keyboard.press('Enter')
  expect(await bindPage.getByPlaceholder('请输入邮箱', { exact: true }).inputValue()).toBe('moon@qq.com')
  await bindPage.getByPlaceholder('请输入邮箱验证码').fill('123456')
  await bindPage.getByRole('button', { name: '绑定并登录' }).click()
  await waitForPage(page, 'pages/home/index/index')
  const added = service.state.users.at(-1)!
  expect(added.email).toBe('moon@qq.com')
  expect(oauthOf(service).userIds.get('wechat')).toBe(added.id)
})

test('a cancelled outside login can be tried again, and a bound account signs in at once', async () => {
  const { page, service } = await openSignedOut(loginPage, { phone: 'iphone' })
  service.phone.next('oauth.login', 'cancel')
  service.phone.next('oauth.login', 'allow')
  const apple = page.getByRole('button', { name: 'Apple' })
  await page.getByRole('button', { name: '其他方式登录' }).click()
  await apple.click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await expect
    .poll(() => service.phone.prompts)
    .toEqual([{ name: 'oauth.login', details: { provider: 'apple' } }])
  expect(await stored(page, 'token')).toBeNull()
  await apple.click()
  await waitForPage(page, 'pages/home/index/index')
})

test('an answer of QQ that comes after another sign-in changes nothing', async () => {
  const { page, service } = await openSignedOut(loginPage, { phone: 'iphone' })
  const late = await page.evaluateHandle(() => {
    const late = { answer() {} }
    const oauth = window.quenvaleHost!.plugins!.oauth as OauthPlugin
    const { login } = oauth
    oauth.login = (provider, options) => {
      if (provider === 'apple') return login(provider, options)
      for (const value of [true, false]) {
        Object.defineProperty(document, 'hidden', { value, configurable: true })
        document.dispatchEvent(new Event('visibilitychange'))
      }
      return new Promise(resolve => {
        late.answer = () => resolve({ authResult: { access_token: 'late' } })
      })
    }
    return late
  })
  await page.getByRole('checkbox').click()
  await button(page, '其他方式登录').click()
  await button(page, 'QQ').click()
  await button(page, '登录/注册').waitFor()

  service.phone.next('oauth.login', 'allow')
  await button(page, 'Apple').click()
  await waitForPage(page, 'pages/home/index/index')
  await late.evaluate(({ answer }) => answer())
  await page.getByRole('heading', { name: '月见' }).waitFor()
  expect(requestsTo(service, 'POST /user/oauth/login')).toHaveLength(1)
})
