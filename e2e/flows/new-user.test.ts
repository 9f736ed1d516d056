/*
 * Plays two long journeys of a freshly registered user across many pages, each beginning with
 * `signUpWithDoll`. The first follows a doll from shaping through review to adoption by a second
 * user and back to its owner's messages. The second goes from an empty allowance through identity
 * check and top-up to a membership that unlocks a model. Steps outside the app, such as the review
 * and the wallet's answer, are supplied through the service, and each step builds on the state
 * left by the one before.
 */
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { allowanceOf } from '../../service/chat/allowance'
import { isMember } from '../../service/payment/membership'
import { approveReview } from '../../service/role/review'
import { isOnline, write } from '../chat/support'
import { enterSmsCode } from '../identity/support'
import { pollUntil } from '../payment/support'
import { openAsFriend } from '../people/support'
import { button, expectToast, pickFromAlbum, tapFor, topPage, waitForPage } from '../support'
import { signUpWithDoll } from './sign-up'

test('a new user shapes and publishes a doll, another user adopts it, and the owner is told', async () => {
  const { page, service, doll, go } = await signUpWithDoll()
  await expect
    .poll(() => service.phone.events)
    .toContainEqual({ name: 'juliang.logRegister', details: ['phone', true] })
  await button(page, '雕刻').click()
  await page.getByRole('textbox', { name: '角色介绍' }).fill('你在山顶的气象站看雪。')
  await button(page, '上传').click()
  await pickFromAlbum(page, 'public/static/brand/logo-share.png')
  await page.getByRole('dialog').locator('img').first().waitFor()
  await tapFor(button(page, '确定'), '头像上传成功')
  await tapFor(button(page, '保存配置'), '性格雕刻已生效')
  await button(page, '成为公养').click()
  await page.getByRole('checkbox').click()
  await button(page, '确认成为公养').click()
  await page.getByText('公养申请审核中').waitFor()
  // Takes the reviewer's part directly at the service. Until then the doll is still under review.
  approveReview(service, doll)

  // Opens a second app on the same service, so that both users see the same dolls.
  const { page: other } = await openAsFriend(service, { route: '/pages/world/index/index' })
  await other.getByText('初雪', { exact: true }).click()
  await button(other, '领养').click()
  await button(other, '确认领养').click()
  await waitForPage(other, 'homeCom/role-config/index')
  // The adopted copy is the newest agent, hence the last. It must point back to the original and
  // carry the picture and description set above.
  expect(allAgents(service).at(-1)).toMatchObject({
    oriId: doll.agentId,
    agentLogo: doll.agentLogo,
    systemPrompt: '你在山顶的气象站看雪。',
  })

  await go('/pages/world/user/index')
  await button(topPage(page), /^消息/).click()
  await topPage(page).getByText('阿迟 领养了你的娃').click()
  await topPage(page).getByText('TA 在新家安顿下来了。').waitFor()
})

test('a new user runs out of allowance, is verified, buys tiles, talks on and joins for a better model', async () => {
  const app = await signUpWithDoll()
  const { page, service, scope, go } = app
  // Holds the service's own record, so the test can both change it here and watch it later.
  const allowance = allowanceOf(scope)
  await button(page, '和 TA 聊天').click()
  await isOnline(page)
  // Uses up the allowance at once instead of chatting until it is gone. Without tiles to fall back
  // on, the next message has to ask for a top-up.
  Object.assign(allowance, { used: allowance.limit, tiles: 0 })
  await write(page, '还在吗')
  await button(page, '开启瓦片消耗').click()
  await button(page, '去充值').click()
  await button(page, '立即充值').click()

  await button(page, '去实名认证').click()
  await waitForPage(page, 'pages/user/identityAuth/index')
  await button(topPage(page), '去实名认证').click()
  await page.getByLabel('真实姓名').fill('周初')
  await page.getByLabel('身份证号').fill('110101199003041234')
  await page.getByLabel('本人手机号').fill('13700137000')
  await enterSmsCode(app)
  await button(page, '提交三要素核验').click()
  // The birthday is read from the ID number entered above: its digits 7 to 14 are 19900304.
  await page.getByText('1990-03-04').waitFor()
  await button(topPage(page), '返回').click()

  // The wallet's answer must be queued before the tap that opens it.
  service.phone.next('wallet.pay', 'pay')
  await button(page, /^充值 ¥/).click()
  await expectToast(page, '充值成功', () => pollUntil(page, () => allowance.tiles > 0))
  await button(topPage(page), '返回').click()
  await isOnline(page)
  await write(page, '我回来了')
  await expect.poll(() => allowance.tilesUsed).toBeGreaterThan(0)
  await go('/pages/wa/detail/index')
  // Looks for both a payment and a chat entry, in any order and among others.
  await expect
    .poll(() => topPage(page).getByRole('article').allInnerTexts())
    .toEqual(expect.arrayContaining([expect.stringContaining('微信支付'), expect.stringContaining('聊天')]))

  await go(`/homeCom/role-config/index?agentId=${app.doll.agentId}`)
  await page.getByRole('textbox', { name: '角色介绍' }).fill('你在山顶的气象站看雪。')
  await page.getByRole('tab', { name: '模型' }).click()
  const models = page.getByRole('button', { name: '大模型' })
  const plusModel = page.getByRole('menuitemradio', { name: '星河' })
  await models.click()
  // Before joining, the model can be tapped but answers with a hint for members only.
  await tapFor(plusModel, '仅Plus会员可用')
  await page.keyboard.press('Escape')
  await go('/pages/member/index')
  service.phone.next('wallet.pay', 'pay')
  await button(page, /^立即开通/).click()
  await button(page, /^确认支付/).click()
  await expectToast(page, '开通成功', () => pollUntil(page, () => isMember(scope)))
  // Returns to the role page left open below, where the same menu must now accept the model
  // without a restart.
  await button(topPage(page), '返回').click()
  await models.click()
  await plusModel.click()
  await tapFor(button(page, '保存配置'), '性格雕刻已生效')
  await expect.poll(() => app.doll.config?.llmModelId).toBe('llm-deep')
})
