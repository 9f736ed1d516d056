/*
 * Walks through identity verification from the user's side: a child with a guardian's consent, a
 * repeated verification, overseas documents, a rejection and the pay gate. `openAs` shapes the
 * identity held by the service before the page loads. The tests then fill in the forms and compare
 * the request bodies and the resulting status. The first test also checks that the personal data
 * entered leaves no trace in browser storage, history state or the console.
 */
import { expect, test } from 'vitest'
import { identityOf, identityStatus, personAged, type Identity } from '../../service/account/identity'
import { bodiesOf, button, expectToast, openApp } from '../support'
import type { AppOptions } from '../support/app'
import { harness } from '../support/harness'
import { animationFile } from '../support/pictures'
import { choosePicture, consentAsGuardian, enterSmsCode } from './support'

const route = '/pages/user/identityAuth/index'
const openAs = (identity: Identity, options?: AppOptions) =>
  openApp({
    route,
    // `person` is cleared before `identity` is applied, so an empty object gives a user who is not
    // verified. Since `options` is spread last, a test can replace the route or this preparation.
    prepare: async (_, service) => Object.assign(identityOf(service), { person: undefined }, identity),
    ...options,
  })

test('a child verifies, a guardian consents, payments open up, and the device keeps none of it', async () => {
  const app = await openAs({})
  const { page, service } = app
  const logged: string[] = []
  // Listening starts before anything is typed, so that the final check covers the messages logged
  // while the forms are filled in.
  page.on('console', message => logged.push(message.text()))
  await button(page, '去实名认证').click()
  const submit = button(page, '提交三要素核验')
  await expectToast(page, '请完整填写各项信息', () => submit.click())
  await expectToast(page, '请输入本人实名手机号', () => button(page, '发送验证码').click())

  // Six digits, the birthday without hyphens and four characters give 18 in total; 2013-04-05
  // would become 20130405. The date is derived from the age, so the person stays twelve whenever
  // the test runs.
  const idCard = `110101${personAged(12).birthday.replaceAll('-', '')}123X`
  await page.getByLabel('真实姓名').fill(' 周小满 ')
  // Typed key by key with a stray "a-", a small x and a surplus 9. The field drops the first,
  // raises the second and stops at 18 characters.
  await page.getByLabel('身份证号').pressSequentially(`a-${idCard.toLowerCase()}9`)
  expect(await page.getByLabel('身份证号').inputValue()).toBe(idCard)
  await page.getByLabel('本人手机号').fill('13700137000')
  await enterSmsCode(app)
  service.next('POST /user/verified', { code: 500, msg: '三要素不一致' })
  await expectToast(page, '三要素不一致', () => submit.click())
  await submit.click()
  await page.getByRole('heading', { name: '需完成监护人验证' }).waitFor()
  // The name has lost its outer spaces and the number has gained +86. Two equal bodies show that
  // the refusal left the form and its code intact.
  const factors = { realName: '周小满', idCard, mobile: '+8613700137000', mobileCaptcha: '123456' }
  expect(bodiesOf(service, 'POST /user/verified')).toEqual([factors, factors])
  expect(identityStatus(service).paymentBlockReason).toBe('GUARDIAN_CONSENT')

  await button(page, '去填写监护人信息验证与同意').click()
  await consentAsGuardian(app)
  await page.getByText('139****9000').waitFor()
  expect(bodiesOf(service, 'POST /user/identity-auth/guardian-consent')[0]).not.toHaveProperty('relation')
  expect(identityStatus(service).paymentEligible).toBe(true)
  // Read once the consent is complete, so it covers what both forms may have left behind.
  const kept = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]))
  expect(kept + logged.join()).not.toMatch(/周小满|周文|110101|13700137000|13900139000/)
})

test('a new verification must keep the name, and is then locked', async () => {
  const app = await openApp({ route })
  const { page } = app
  const again = page.getByRole('button', { name: '重新实名认证' })
  await again.click()
  await page.getByText('原认证姓名：林**').waitFor()
  await page.getByLabel('真实姓名').fill('周栗子')
  await page.getByText('姓名与原认证不一致').waitFor()
  // The earlier name is shown masked but for 林. A different family name is reported while still on
  // the form, and this one is accepted.
  await page.getByLabel('真实姓名').fill('林栗子')
  // The old 15-digit form has a two-digit year: 650203 in the middle is the 1965-02-03 expected
  // below.
  await page.getByLabel('身份证号').fill('110101650203123')
  await page.getByLabel('本人手机号').fill('13800138000')
  await enterSmsCode(app)
  await button(page, '提交三要素核验').click()
  await page.getByText('1965-02-03').waitFor()
  // The same button that opened the form now just tells when the next change is possible.
  await expectToast(page, '下次可变更时间', () => again.click())
})

test('overseas documents need every field and two photos of at most 5 MiB, and go under review', async () => {
  const { page, service } = await openAs({}, { link: `${route}?overseas=1`, route: '/' })
  const submit = () => button(page, '提交认证').click()
  await expectToast(page, '请选择国家/地区', submit)
  // The two-letter code finds the country, though its option shows the Chinese name.
  await page.getByRole('combobox').fill('jp')
  await page.getByRole('option', { name: '日本' }).click()
  await page.getByLabel('真实姓名').fill('Mori Aoi')
  await page.getByLabel('证件号码').fill(' TK1234567 ')

  const [front, back] = [button(page, '证件正面'), button(page, '证件反面')]
  // 5 MiB are 5 × 1024 × 1024 = 5,242,880 bytes. One byte more is refused, while the exact size on
  // the next line passes.
  await expectToast(page, '不超过 5 MB', () => choosePicture(front, animationFile('gif', 5_242_881)))
  await choosePicture(front, animationFile('gif', 5_242_880))
  await button(page, '删除 证件正面').waitFor()
  // This upload would replace the front photo. It fails, and the earlier photo must remain,
  // because the form is later sent after adding just the back.
  service.next('POST /user/identity-auth/image', { status: 502, code: 502 })
  await expectToast(page, '上传失败', () => choosePicture(front))
  await expectToast(page, '请上传证件正反面', submit)
  await choosePicture(back)
  await button(page, '删除 证件反面').waitFor()
  await submit()
  await button(page, '我知道了').click()

  await page.getByText('您的证件资料已提交').waitFor()
  // The keys come in the order of upload, front before back.
  const [frontImageUrl, backImageUrl] = [...service.files.keys()].filter(path => path.startsWith('identity/'))
  expect(bodiesOf(service, 'POST /user/identity-auth/overseas')).toEqual([
    { countryRegion: '日本', realName: 'Mori Aoi', documentNo: 'TK1234567', frontImageUrl, backImageUrl },
  ])
})

test('outside simplified Chinese a rejection leads to the overseas form, which opens empty each time', async () => {
  const { page } = await openAs({ review: { rejectReason: 'The photo is blurred' } }, { locale: 'zh-TW' })
  await page.getByText('The photo is blurred').waitFor()
  const resubmit = page.getByRole('button', { name: '重新送出認證資料' })
  await resubmit.click()
  await page.getByRole('combobox').fill('Atlantis')
  await page.goBack()
  await resubmit.click()
  // The country typed before going back must not reappear in the reopened form.
  expect(await page.getByRole('combobox').inputValue()).toBe('')
})

test("the guardian's pay gate leads to the consent form, and leaves its page only when asked to", async () => {
  const { page } = await openApp(harness('GuardianGate', { leaveOnCancel: false }))
  await button(page, 'pay').click()
  await button(page, '取消').click()
  // Cancelling makes the gate report false and keeps its page, so the pay button can be used
  // again.
  await page.getByText('false').waitFor()
  await button(page, 'pay').click()
  await button(page, '去监护人验证').click()
  await page.getByLabel('监护人姓名').waitFor()

  const leaving = await openApp(harness('GuardianGate', { leaveOnCancel: true }))
  await button(leaving.page, 'pay').click()
  await button(leaving.page, '取消').click()
  // With `leaveOnCancel` the same answer takes the user off the page, and the button goes with it.
  await button(leaving.page, 'pay').waitFor({ state: 'detached' })
})
