/*
 * Keeps one call running while the user moves through voice samples, recording, a story read
 * aloud, the 3D doll and a payment, then signs out. After each feature has started or been left,
 * the frames arriving at the service show whether the call still sends sound.
 */
import { expect, test } from 'vitest'
import { pressed, whenIdle } from '../avatar/support'
import { addPlay, playUrl } from '../story/reader'
import { button, openApp, tapFor, topPage, waitForPage } from '../support'
import { card } from '../voice-studio/support'

test('a call goes on while other features play, record, draw in 3D and take a payment, and ends with the login', async () => {
  const { page, service, go } = await openApp({
    phone: 'android',
    storage: { dollVoiceIntroSeenV1: '1' },
    prepare: async (_, service) => addPlay(service, ['请进']),
  })
  const top = topPage(page)
  const bubble = page.locator('.call-bubble')
  await page.locator('[data-guide=call]').click()
  await page.getByRole('timer').waitFor()
  await button(page, '回聊天').click()
  // Later checks read this one connection, so a call dialled anew in its place would not pass for
  // it.
  const call = service.calls.connection!
  // Counts from the moment of the check: at 10 frames it waits until there are at least 14, so
  // frames from before the feature began prove nothing.
  async function expectCallToGoOn() {
    const { frames } = call
    await expect.poll(() => call.frames).toBeGreaterThan(frames + 3)
  }

  await go('/pages/sound/vud/index')
  await card(page, '枕边故事').getByRole('button', { name: '效果试听' }).click()
  await pressed(page, '效果试听').waitFor()
  await expectCallToGoOn()

  await go('/pages/sound/vud/clone?id=4002')
  await button(top, '开始录音').click()
  await top.getByText(/已录制 [1-9] 秒/).waitFor()
  await page.goBack() // releases the recording's microphone
  await waitForPage(page, 'pages/sound/vud/index')
  await expectCallToGoOn()

  await go(playUrl)
  await button(top, '朗读').last().click()
  await button(top, '停止朗读').waitFor()
  await expectCallToGoOn()

  await go('/diyVudPage/avatar/detail?id=1')
  await button(top, /星河/).waitFor()
  await whenIdle(page)
  await expectCallToGoOn()
  await bubble.waitFor()

  await go('/pages/wa/recharge/index')
  service.phone.next('wallet.pay', 'cancel')
  await tapFor(button(top, /^充值 ¥/), '取消')
  await expectCallToGoOn()

  await go('/pages/world/user/index')
  await button(top, '设置').click()
  await button(page, '退出登录').click()
  await waitForPage(page, 'pages/auth/login/index')
  // Hiding the bubble would not be enough; signing out has to close the socket.
  await expect.poll(() => call.socket.readyState).toBe(call.socket.CLOSED)
})
