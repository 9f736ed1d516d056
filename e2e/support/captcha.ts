import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import { captchasOf } from '../../service/routes/user'
import { button, topPage } from './actions'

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
export async function signInByEmail(page: Page, service: LocalService, email: string) {
  captchasOf(service).puzzleTypes = ['SLIDER']
  await button(page, '邮箱').click()
  await page.getByPlaceholder('请输入用户名或邮箱').fill(email)
  await page.getByPlaceholder('请输入密码').fill('quenvale')
  await page.getByRole('checkbox').click()
  await button(topPage(page), '登录').click()
  await drag(page, service)
}
