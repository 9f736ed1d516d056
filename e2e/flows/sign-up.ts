import { allAgents } from '../../service/agents'
import { captchasOf } from '../../service/routes/user'
import { openShop } from '../payment/support'
import { button } from '../support'
import type { AppOptions } from '../support/app'
import { drag } from '../support/captcha'

/** Signs up on an Android phone and creates the doll 初雪. */
export async function signUpWithDoll(options?: AppOptions) {
  const app = await openShop('/pages/auth/login/index', { signedIn: false, ...options })
  const { page, service } = app
  captchasOf(service).puzzleTypes = ['SLIDER']
  await page.getByPlaceholder('请输入手机号码').fill('13700137000')
  await button(page, '发送验证码').click()
  await drag(page, service)
  await page.getByPlaceholder('请输入验证码').fill('123456')
  await page.getByRole('checkbox').click()
  await button(page, '登录/注册').click()

  await button(page, '新娃到家').first().click()
  await page.getByRole('dialog').getByRole('textbox').fill('初雪')
  await page.keyboard.press('Enter')
  await button(page, '跳过指引').click()
  const scope = { state: service.state, user: service.state.users.at(-1)! }
  return { ...app, scope, doll: allAgents(service).at(-1)! }
}
