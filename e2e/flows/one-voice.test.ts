import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { identityOf, personAged } from '../../service/account/identity'
import { say, start, stop } from '../../service/chat/chat'
import { speak, toMp3 } from '../../service/chat/voice'
import { minorDailyLimitMinutes, usageToday } from '../../service/routes/usage'
import { sampleUserId } from '../../service/state'
import { bubbles, conversation, openChat, pause, write } from '../chat/support'
import { button, setHidden, topPage, waitForPage } from '../support'
import type { AppOptions } from '../support/app'
import { card } from '../voice-studio/support'

const longText = '窗边的位置还给你留着，茶也刚好不烫了。'.repeat(6)

/** Opens a chat with music and a long voice message. */
async function openSoundingChat(options: AppOptions = {}) {
  const song = await toMp3(speak('la la la la la la la la', 220))
  const app = await openChat([conversation([{ content: longText, audioId: 'a' }])], {
    context: { permissions: ['microphone'] },
    storage: {
      dollVoiceIntroSeenV1: '1',
      [`chatBackgroundMusic:${sampleUserId}:2001`]: { objectPath: 'song.mp3', enabled: true },
    },
    async prepare(page, service) {
      service.files.set('song.mp3', { bytes: song, type: 'audio/mpeg' })
      await page.addInitScript(() => {
        window.players = new Set()
        const { play } = HTMLMediaElement.prototype
        HTMLMediaElement.prototype.play = function () {
          window.players.add(this)
          return play.call(this)
        }
      })
      await options.prepare?.(page, service)
    },
  })
  await expectSound(app.page, 'music')
  return app
}

/** Waits until exactly these sounds play. */
const expectSound = (page: Page, ...sounds: string[]) =>
  expect
    .poll(() =>
      page.evaluate(() =>
        [...window.players].filter(({ paused }) => !paused).map(({ loop }) => (loop ? 'music' : 'voice')),
      ),
    )
    .toEqual(sounds)

test('one voice is heard at a time, none by itself on a covered page, and nothing during a recording', async () => {
  const { page, service, go } = await openSoundingChat()
  const top = topPage(page)
  await page.locator('.play').click()
  await expectSound(page, 'voice')
  await go('/pages/sound/vud/index')
  await waitForPage(page, 'pages/sound/vud/index')
  await expectSound(page)

  await service.chat.play(start, ...say('你去哪儿了？'), stop)
  await expect.poll(() => bubbles(page)).toContain('你去哪儿了？')
  await expectSound(page)

  await card(page, '枕边故事').getByRole('button', { name: '效果试听' }).click()
  await expectSound(page, 'voice')
  await card(page, '午后红茶').getByRole('button', { name: '效果试听' }).click()
  await expectSound(page, 'voice')

  await page.goBack()
  await waitForPage(page, 'pages/world/chat/index')
  await expectSound(page, 'music')
  await go('/pages/sound/vud/clone?id=4002')
  await button(top, '开始录音').click()
  await top.getByText(/已录制 [1-9] 秒/).waitFor()
  await expectSound(page)
  await page.goBack()
  await expectSound(page, 'music')
})

test('a reply pauses while the app is in the background', async () => {
  const { page, service } = await openSoundingChat()
  const { held, goOn } = pause()
  service.chat.next('text', start, ...say(longText), held, ...say('睡了吗？'), stop)
  await write(page, '晚安')
  await expectSound(page, 'voice')
  await setHidden(page, true)
  await expectSound(page)
  goOn()
  await expect.poll(async () => (await bubbles(page)).at(-1)).toContain('睡了吗？')
  await expectSound(page)
  await setHidden(page, false)
  await expectSound(page, 'voice')
})

test("a child's limit screen ends the reply that is being spoken", async () => {
  const { page, service } = await openSoundingChat({
    async prepare(page, service) {
      identityOf(service).person = personAged(15)
      usageToday(service).chat = minorDailyLimitMinutes * 60 - 30
      await page.clock.install()
    },
  })
  const { held, goOn } = pause()
  service.chat.next('text', start, ...say(longText), held, ...say('再聊会儿吧。'), stop)
  await write(page, '晚安')
  await expectSound(page, 'voice')
  await page.clock.fastForward(40_000)
  await button(page, '我知道了 · 退出').waitFor()
  await expectSound(page)
  goOn()
  await expect.poll(async () => (await bubbles(page)).at(-1)).toContain('再聊会儿吧。')
  await expectSound(page)
})
