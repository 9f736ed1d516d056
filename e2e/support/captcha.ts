import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import { captchasOf } from '../../service/routes/user'
import { button, expectToast, topPage, waitForPage } from './actions'

export const travelOf = (service: LocalService) =>
  [...captchasOf(service).puzzles.values()].at(-1)!.travel ?? 0

/** Drags the captcha's handle to the solution, or misses it by `missBy` px. */
export async function drag(page: Page, service: LocalService, missBy = 0) {
  const handle = page.getByRole('slider')
  await handle.hover() // once it has stopped sliding in
  const { x, y, width, height } = (await handle.boundingBox())!
  await page.mouse.down()
  await page.mouse.move(x + width / 2 + travelOf(service) + missBy, y + height / 2 + 3, { steps: 8 })
  await page.mouse.up()
}

/** On the login page. */
export async function signInByEmail(page: Page, service: LocalService, email: string, password = 'quenvale') {
  captchasOf(service).puzzleTypes = ['SLIDER']
  await button(page, '邮箱').click()
  await page.getByPlaceholder('请输入用户名或邮箱').fill(email)
  await page.getByPlaceholder('请输入密码').fill(password)
  await page.getByRole('checkbox').click()
  await button(topPage(page), '登录').click()
  await drag(page, service)
}

/** On the page for a forgotten password: gives the sample user a new one, and waits for the login page. */
export async function replacePassword(page: Page, service: LocalService, password: string) {
  captchasOf(service).puzzleTypes = ['SLIDER']
  await waitForPage(page, 'pages/auth/retrievePassword/index')
  const form = topPage(page)
  await form.getByPlaceholder('请输入手机号码').fill('13800138000')
  await form.getByText('发送验证码').click()
  await expectToast(page, '验证码发送成功', () => drag(page, service))
  await form.getByPlaceholder('请输入验证码').fill('123456')
  await form.getByPlaceholder(/请输入新密码/).fill(password)
  await form.getByPlaceholder(/请确认新密码/).fill(password)
  await form.getByRole('checkbox').click()
  await button(form, '立即修改').click()
  await waitForPage(page, 'pages/auth/login/index')
}
