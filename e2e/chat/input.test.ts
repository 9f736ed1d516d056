import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { allowanceOf } from '../../service/chat/allowance'
import { say, start, stop } from '../../service/chat/chat'
import { chatsOf } from '../../service/chat/history'
import { readMp3 } from '../../service/chat/mp3'
import { bubbles, pause, isOnline, openChat, write } from './support'
import {
  button,
  expectToast,
  holdRequests,
  pickFromAlbum,
  requestsTo,
  waitForPage,
  waitForTransient,
} from '../support'

/**
 * Opens a chat in voice mode and tracks the microphone and the recorded frames. The test can delay the opening of the
 * microphone.
 */
async function openVoiceChat(late = false) {
  const app = await openChat([], {
    storage: { chatPrefSendMode: 'voice' },
    context: { permissions: ['microphone'] },
    prepare: page =>
      page.addInitScript(late => {
        const devices = navigator.mediaDevices
        const open = devices.getUserMedia.bind(devices)
        devices.getUserMedia = async wish => {
          if (late) await new Promise(resolve => Object.assign(window, { letMicrophoneOpen: resolve }))
          const media = await open(wish)
          Object.assign(window, { microphone: media.getTracks()[0] })
          return media
        }
        const recorded: unknown[] = (window.recorded = [])
        const { postMessage } = Worker.prototype
        Worker.prototype.postMessage = function (...message: unknown[]) {
          recorded.push(message)
          return Reflect.apply(postMessage, this, message)
        }
      }, late),
  })
  const uploads = () => requestsTo(app.service, 'POST /app/chat/audio')
  return { ...app, uploads }
}
const microphone = (page: Page) => page.evaluate(() => window.microphone?.readyState)

/** Holds the button for the given seconds of the page's clock and releases it the given distance above. */
async function speak(page: Page, seconds: number, { frames = 0, up = 0 } = {}) {
  const setClock = (time: number) => page.evaluate(time => void (Date.now = () => time), time)
  const now = Date.now()
  await setClock(now)
  const { x, y } = (await page.locator('.hold').boundingBox())!
  await page.mouse.move(x + 80, y + 20)
  await page.mouse.down()
  await page.locator('.recording').waitFor()
  await page.waitForFunction(frames => window.recorded.length >= frames, frames)
  await setClock(now + seconds * 1000)
  await page.mouse.move(x + 80, y + 20 - up, { steps: 3 })
  await page.mouse.up()
}

test('a held button records a voice message, which is transcribed and answered', async () => {
  const { page, service, uploads } = await openVoiceChat()
  service.chat.transcripts.push('我到家了')
  service.chat.sessions.clear() // the session has expired, so the upload starts a new one
  const answer = waitForTransient(page, '.assistant .equaliser')
  await speak(page, 1, { frames: 10 })
  await page.locator('.me .transcript').click()
  await expect.poll(() => bubbles(page)).toEqual(['我到家了', expect.any(String)])
  expect(uploads().map(({ body }) => !!body.sessionId)).toEqual([true, false])
  const sound = readMp3(new Uint8Array(await (uploads()[1].body.audio as File).arrayBuffer()))
  expect(sound).toMatchObject({ sampleRate: 16_000, isMono: true })
  expect(sound!.seconds).toBeGreaterThan(0.5)
  expect(await microphone(page)).toBe('ended')

  // The reply plays at once; the user's recording can be replayed.
  await answer
  const own = waitForTransient(page, '.me .equaliser')
  await page.locator('.me .play').click()
  await own
})

test.each([
  ['the finger slides up', 1, { up: 100 }, { told: undefined, late: false }],
  ['the finger is lifted at once', 0, {}, { told: '说话时间太短', late: false }],
  ['the finger is lifted before the microphone has opened', 1, {}, { told: '录音失败，请重试', late: true }],
])('nothing is sent when %s', async (_, seconds, way, { told, late }) => {
  const { page, uploads } = await openVoiceChat(late)
  await speak(page, seconds, way)
  if (told) await page.getByText(told).waitFor()
  await page.locator('.recording').waitFor({ state: 'detached' })
  if (!told) expect(await page.locator('.app-toast').count()).toBe(0)
  if (late) await page.evaluate(() => window.letMicrophoneOpen())
  await expect.poll(() => microphone(page)).toBe('ended')
  expect([await bubbles(page), uploads()]).toEqual([[], []])
})

test.each([
  ['that is refused', false, '服务忙', 2],
  ['that is the first one, and made without a connection,', true, '语音发送失败', 1],
])('a recording %s is marked and can be sent again', async (_, offline, reason, count) => {
  const { page, service, uploads } = await openVoiceChat()
  service.chat.transcripts.push('我到家了')
  if (!offline) service.next('POST /app/chat/audio', { code: 500, msg: reason })
  // What the app loads after its start, and the recorder in advance.
  await page.waitForFunction(() => {
    const loaded = performance.getEntriesByType('resource').map(({ name }) => name)
    return [/usage-timer/, /open-orders/, /mp3-worker/, /wasm$/].every(file =>
      loaded.some(name => file.test(name)),
    )
  })
  await page.context().setOffline(offline)
  await speak(page, 1, { frames: 10 })
  await page.getByText(reason).waitFor()
  await page.context().setOffline(false)
  await page.getByRole('button', { name: '重试' }).click()
  await page.locator('.me .transcript').click()
  await expect.poll(() => bubbles(page)).toEqual(['我到家了', expect.any(String)])
  expect(uploads()).toHaveLength(count)
  expect(await page.getByRole('button', { name: '重试' }).count()).toBe(0)
})

test('the chat asks before it closes on an unsent recording, and says so if one fails later', async () => {
  const { page } = await openVoiceChat()
  const { held, goOn } = pause()
  const uploads = '**/app/chat/audio'
  await page.route(uploads, route => held.then(() => route.fulfill({ status: 429 })))
  await page.route(uploads, route => route.fulfill({ status: 429 }), { times: 1 })
  await speak(page, 1, { frames: 10 })
  await button(page, '重试').waitFor()
  await page.goBack()
  await button(page, '再待一会儿').click()

  // On its way, it is not lost yet.
  await Promise.all([page.waitForRequest(uploads), button(page, '重试').click()])
  await page.goBack()
  await waitForPage(page, 'pages/home/index/index')
  await expectToast(page, '语音发送失败', async () => goOn())
})

test('the chat also asks about a recording that was refused for lack of quota, once tiles may be spent', async () => {
  const { page, service } = await openVoiceChat()
  allowanceOf(service).used = 1e6
  await speak(page, 1, { frames: 10 })
  await button(page, '开启瓦片消耗').click()
  await button(page, '重试').waitFor()
  await page.goBack()
  await button(page, '再待一会儿').click()
})

test('a recording shows at its release and is sent once the encoder has loaded', async () => {
  const { page, service } = await openVoiceChat()
  service.chat.transcripts.push('我到家了')
  const release = await holdRequests(page, /mp3-worker/)
  await speak(page, 1, { frames: 10 })
  await page.locator('.me .play').waitFor()
  release()
  await page.locator('.me .transcript').click()
  await expect.poll(() => bubbles(page)).toEqual(['我到家了', expect.any(String)])
})

async function sendPicture(page: Page) {
  await page.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '图片' }).filter({ hasText: '图片' }).click()
  await pickFromAlbum(page, 'public/static/home/avatar.png')
}

test('a picture is sent with the draft as its question', async () => {
  const { page, service } = await openChat()
  await page.locator('textarea').fill('这是什么颜色')
  await sendPicture(page)
  await expect.poll(() => bubbles(page)).toEqual(['这是什么颜色', expect.stringMatching(/\d+×\d+/)])
  expect(await page.locator('textarea').inputValue()).toBe('')
  await expect.poll(() => page.locator('.me img').getAttribute('src')).toContain('/oss/image')

  // Another answer leaves the picture as it is, even if the response is lost.
  service.next('POST /app/chat/regenerate', { lose: true })
  await page.getByRole('button', { name: '重新生成' }).click()
  await expect.poll(async () => (await bubbles(page))[1]).not.toMatch(/^$|\d+×\d+/)
  expect(await page.locator('.me img').count()).toBe(1)
  expect(chatsOf(service).sessions[0].rows).toMatchObject([{ image: expect.any(String) }, { chatType: 2 }])

  // The daily picture quota is used up: the card shows, and no further request is sent.
  service.next('POST /app/chat/vision', { code: 500, msg: '今日图片次数已达上限' })
  await sendPicture(page)
  await page.getByRole('heading', { name: '今日图片次数已达上限' }).waitFor()
  expect(await page.locator('textarea').isEnabled()).toBe(true)

  // Back from the member page the limit may be higher, so pictures can be sent again.
  await page.getByRole('button', { name: '去开通' }).click()
  await page.locator('[data-route="pages/member/index"]').waitFor()
  await page.goBack()
  await sendPicture(page)
  await expect.poll(() => allowanceOf(service).pictures).toBe(2)
})

test('when the daily quota is used up, the chat continues on tiles', async () => {
  const { page, service } = await openChat()
  const allowance = allowanceOf(service)
  Object.assign(allowance, { used: 6000, tiles: 50 })
  await write(page, '再聊一句')
  await page.getByRole('button', { name: '保持免费' }).click()
  expect(await page.locator('textarea').isDisabled()).toBe(true)
  await page.getByRole('button', { name: '去开启' }).click()
  await page.getByRole('button', { name: '开启瓦片消耗' }).click()
  await isOnline(page)
  await write(page, '我还在')
  await expect.poll(() => allowance.tilesUsed).toBeGreaterThan(0)

  // This reply spends the last tiles: the prompt leads to the shop and back.
  allowance.tiles = 0
  await page.getByRole('button', { name: '去充值' }).click()
  await page.getByRole('button', { name: '立即充值' }).click()
  await page.locator('[data-route="pages/wa/recharge/index"]').waitFor()
  allowance.tiles = 600
  await page.goBack()
  await isOnline(page)
})

test('muting reconnects only after the reply has finished', async () => {
  const { page, service } = await openChat()
  const { held, goOn } = pause()
  service.chat.next('text', start, ...say('从前，'), held, ...say('有一座图书馆。'), stop)
  await write(page, '讲个故事')
  await expect.poll(() => bubbles(page)).toEqual(['讲个故事', '从前，'])
  await page.getByRole('button', { name: '关闭声音' }).click()
  goOn()
  await expect.poll(() => bubbles(page)).toEqual(['讲个故事', '从前，有一座图书馆。'])
  const hellos = () => service.chat.received.filter(({ type }) => type === 'hello').length
  await expect.poll(hellos).toBe(2)
  await isOnline(page)
  await write(page, '晚安')
  await page.locator('.assistant .bubble.text').waitFor()
  expect(await page.locator('.equaliser').count()).toBe(0)
})
