import type { Locator } from 'playwright-core'
import { captchasOf } from '../../service/routes/user'
import { button, pickFromAlbum, type ChosenFiles } from '../support'
import type { Opened } from '../support/app'
import { drag } from '../support/captcha'
import { pictureFile } from '../support/pictures'

/** Taps the control and picks a file from the album. */
export async function choosePicture(control: Locator, picture: ChosenFiles = pictureFile()) {
  await control.click()
  await pickFromAlbum(control.page(), picture)
}

/** Fills in the guardian's form and submits it. */
export async function consentAsGuardian(app: Opened) {
  await app.page.getByLabel('监护人姓名').fill('周文')
  await app.page.getByLabel('监护人身份证号').fill('110101198001011234')
  await app.page.getByLabel('监护人手机号').fill('13900139000')
  await enterSmsCode(app)
  await button(app.page, '确认').click()
}

export async function enterSmsCode({ page, service }: Opened) {
  captchasOf(service).puzzleTypes = ['SLIDER']
  await button(page, '发送验证码').click()
  await drag(page, service)
  await page.getByText(/^重新获取 \d+s$/).waitFor()
  await page.getByPlaceholder('输入短信验证码').fill('123456')
}
