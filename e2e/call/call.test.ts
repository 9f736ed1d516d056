import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allowanceOf } from '../../service/chat/allowance'
import { expectToast, openApp, waitForPage, waitForTransient } from '../support'

/** Records the output level of the app and the microphone streams that it opens. */
const watchSound = (page: Page) =>
  page.addInitScript(() => {
    const { connect } = AudioNode.prototype
    AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
      if (to[0] instanceof AudioDestinationNode)
        Reflect.apply(connect, this, [(window.callOutput = new AnalyserNode(this.context))])
      return Reflect.apply(connect, this, to)
    }
    const devices = navigator.mediaDevices
    const open = devices.getUserMedia.bind(devices)
    devices.getUserMedia = async constraints => {
      const media = await open(constraints)
      window.microphone = media.getTracks()[0]
      return media
    }
  })
/** Reads the page's own recording, because playback may be over by the time the test checks. */
const sound = (page: Page) =>
  page.waitForFunction(() => {
    const wave = new Float32Array(2048)
    window.callOutput?.getFloatTimeDomainData(wave)
    return Math.max(...wave) > 0.05
  })
const microphone = (page: Page) =>
  page.evaluate(() => {
    const { readyState, enabled } = window.microphone!
    return `${readyState} ${enabled ? 'open' : 'muted'}`
  })
const status = (page: Page) => page.locator('.call-page .status').textContent()
const control = (page: Page, name: string | RegExp) =>
  page.locator('.call-page').getByRole('button', { name })

/** Starts a call from the home page. */
async function callDoll(callSeconds = 600) {
  const app = await openApp({
    async prepare(page, service) {
      allowanceOf(service).callSeconds = callSeconds
      await watchSound(page)
    },
  })
  await app.page.locator('[data-guide=call]').click()
  await expect.poll(() => status(app.page)).toMatch(/^\d\d:\d\d$/)
  return app
}

test('a call carries audio both ways, survives navigation and releases the microphone', async () => {
  const { page, service, go } = await callDoll()
  const played = sound(page)
  await expect.poll(() => service.calls.connection!.frames).toBeGreaterThan(20)
  await played
  service.calls.connection!.hear('我到家了')
  await page.getByText('我到家了').waitFor()
  await control(page, '静音').click()
  expect(await microphone(page)).toBe('live muted')
  await control(page, '已静音').click()

  await control(page, '回聊天').click()
  const bubble = page.locator('.call-bubble')
  await bubble.waitFor()
  for (const route of ['/pages/help/index', '/pages/world/chat/index?agentId=2002']) {
    await go(route)
    await page.locator(`[data-route="${route.slice(1).split('?')[0]}"]`).waitFor()
    const frames = service.calls.connection!.frames
    await expect.poll(() => service.calls.connection!.frames).toBeGreaterThan(frames)
    expect(await bubble.textContent()).toMatch(/\d\d:\d\d/)
  }

  // Calling another doll opens the running call.
  await page.locator('.top-bar').getByRole('button', { name: '语音通话' }).click()
  await page.getByText('与 月见 的通话仍在进行').waitFor()
  await expect.poll(() => bubble.isVisible()).toBe(false)
  expect(await microphone(page)).toBe('live open')
  await control(page, '挂断').click()
  await page.locator('.call-page').waitFor({ state: 'detached' })
  expect(await microphone(page)).toBe('ended open')
  await expect.poll(() => bubble.isVisible()).toBe(false)
})

test('a double tap on the bubble opens one call page', async () => {
  const { page } = await callDoll()
  await control(page, '回聊天').click()
  await page.getByRole('button', { name: /\d\d:\d\d/ }).dblclick()
  await control(page, '静音').click()
  expect(await microphone(page)).toBe('live muted')
  await page.goBack()
  await page.locator('.call-page').waitFor({ state: 'detached' })
  expect(await microphone(page)).toBe('live muted')
})

test('time that runs out behind the membership page is reported, and the next call is a new one', async () => {
  const { page, service } = await callDoll(100)
  await control(page, /通话不限时/).click()
  await waitForPage(page, 'pages/member/index')
  await expectToast(page, '今日通话时长已用完', async () => (allowanceOf(service).callSeconds = 1))
  await page.goBack()
  await expect.poll(() => status(page)).toBe('今日额度已用完')
  await page.goBack()
  await page.locator('.call-page').waitFor({ state: 'detached' })

  allowanceOf(service).callSeconds = 100
  await page.locator('[data-guide=call]').click()
  await expect.poll(() => status(page)).toMatch(/^\d\d:\d\d$/)
})

test('a dropped socket reconnects, and a reload starts no call', async () => {
  const { page, service } = await callDoll()
  await expect.poll(() => status(page)).not.toBe('00:00')
  const dropped = service.calls.connection
  const reconnecting = waitForTransient(page, '.call-page .status', '重连中')
  dropped!.socket.terminate()
  await reconnecting
  await expect.poll(() => status(page)).toMatch(/^\d\d:\d\d$/)
  const played = sound(page)
  expect(service.calls.connection).not.toBe(dropped)
  await expect.poll(() => service.calls.connection!.frames).toBeGreaterThan(5)
  await played

  // A reload ends the call and does not start a new one.
  const last = service.calls.connection
  await page.reload()
  await page.locator('[data-guide=call]').waitFor()
  await page.locator('.call-page').waitFor({ state: 'detached' })
  expect(service.calls.connection).toBe(last)
})
