import type { Locator, Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { allAgents } from '../../service/agents'
import { speak, toMp3 } from '../../service/chat/voice'
import { conversation, openChat } from './support'
import { chooseFiles, expectToast, fingerOn, pickFromAlbum } from '../support'

const openSettings = (page: Page) => page.getByRole('button', { name: '设置' }).click()
const look = (element: Locator) =>
  element.evaluate(element => {
    const { color, backgroundImage, fontSize } = getComputedStyle(element)
    return { color, backgroundImage, fontSize }
  })

test('a bubble style is saved, with separate text colours for day and night', async () => {
  const { page, service } = await openChat([conversation(['你回来啦', '嗯'])])
  const mine = page.locator('.row .me.bubble')
  const hers = page.locator('.row .assistant.bubble')
  await openSettings(page)
  await page.getByRole('button', { name: '气泡与配色' }).click()
  await page.getByRole('radio', { name: '藕粉' }).click()
  await page.getByRole('radio', { name: '宽松' }).click()
  await page.getByRole('button', { name: '自定义' }).first().click()

  // On the wheel, red is at the right and white in the centre.
  const wheel = page.locator('.wheel')
  await wheel.scrollIntoViewIfNeeded()
  const { x, y, width } = (await wheel.boundingBox())!
  await page.mouse.move(x + width / 2, y + width / 2)
  await page.mouse.down()
  await page.mouse.move(x + width + 40, y + width / 2, { steps: 5 })
  await page.mouse.up()
  const sample = page.locator('.preview .assistant').first()
  await expect.poll(() => look(sample)).toMatchObject({ color: 'rgb(90, 0, 0)' }) // keeps the previous brightness
  expect((await look(hers)).color).not.toBe('rgb(90, 0, 0)')

  service.next('PUT /agent/{agentId}/bubble-style', { code: 500 })
  await page.getByRole('button', { name: '应用' }).click()
  await page.getByText('已在本机应用，同步失败').waitFor()
  await page.getByRole('button', { name: '应用' }).click()
  await page.locator('.bubble-editor').waitFor({ state: 'detached' })

  const day = { color: 'rgb(90, 0, 0)', fontSize: '16px' }
  expect(await look(hers)).toMatchObject(day)
  expect((await look(mine)).backgroundImage).toContain('rgba(240, 195, 206, 0.9)')
  await page.reload()
  await expect.poll(() => look(hers)).toMatchObject(day)
  await openSettings(page)
  await page.getByRole('button', { name: '日间', exact: true }).click()
  await expect.poll(() => look(hers)).toMatchObject({ color: 'rgb(237, 231, 218)', fontSize: '16px' })
})

test('an edge swipe closes the editor and consumes the system back that follows it', async () => {
  const { page } = await openChat()
  const editor = page.locator('.bubble-editor')
  const touch = await fingerOn(page)
  async function swipe(from: number, right: number, down: number) {
    await touch('touchStart', { x: from, y: 300 })
    await touch('touchMove', { x: from + right, y: 300 + down })
    await touch('touchEnd')
  }
  await openSettings(page)
  await page.getByRole('button', { name: '气泡与配色' }).click()
  await editor.waitFor()
  await swipe(60, 120, 0) // too far from the edge
  await swipe(20, 60, 50) // too steep
  expect(await editor.count()).toBe(1)
  await swipe(20, 70, 50)
  await page.keyboard.press('Escape')
  await editor.waitFor({ state: 'detached' })
  expect(await page.locator('.chat-page').count()).toBe(1)
})

test('a cropped picture becomes the chat background until it is cleared', async () => {
  const { page, service } = await openChat()
  const picture = new PNG({ width: 400, height: 300 })
  // Blue at the left, red at the right.
  for (let at = 0; at < picture.data.length; at += 4)
    picture.data.set((at / 4) % 400 < 200 ? [0, 0, 255, 255] : [255, 0, 0, 255], at)
  await openSettings(page)
  await page.getByRole('button', { name: '设置背景' }).first().click()
  await pickFromAlbum(page, {
    name: 'photo.png',
    mimeType: 'image/png',
    buffer: PNG.sync.write(picture),
  })
  const { x, y } = (await page.locator('.stage').boundingBox())!
  await page.mouse.move(x + 100, y + 100)
  await page.mouse.down()
  await page.mouse.move(x + 400, y + 180, { steps: 4 }) // dragged to the limit, which shows the left part
  await page.mouse.up()
  await page.getByRole('button', { name: '确认' }).click()
  await page.locator('.chat-page > .backdrop').waitFor()
  const { chatBackgroundUrl = '' } = allAgents(service).find(({ agentId }) => agentId === '2001')!
  const kept = PNG.sync.read(Buffer.from(service.files.get(chatBackgroundUrl)!.bytes))
  expect([kept.width, kept.height, ...kept.data.subarray(0, 3)]).toEqual([1080, 1920, 0, 0, 255])

  await page.reload()
  await page.locator('.backdrop').waitFor()
  await openSettings(page)
  await page.getByRole('slider', { name: '透明度' }).fill('75')
  expect(await page.locator('.chat-page > .backdrop').getAttribute('style')).toContain('opacity: 0.75')
  await page.getByRole('button', { name: '设置背景' }).first().click()
  await page.getByText('清空背景').click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.locator('.backdrop').waitFor({ state: 'detached' })
})

test('background music pauses while a voice message plays', async () => {
  const { page, service } = await openChat(
    [conversation([{ content: '窗边的位置还给你留着，茶也刚好不烫了。', audioId: 'a' }])],
    {
      // As on iOS, elements ignore `volume`. The gain that is used instead is exposed to the test.
      prepare: page =>
        page.addInitScript(() => {
          Object.defineProperty(HTMLMediaElement.prototype, 'volume', { get: () => 1, set() {} })
          Object.assign(MediaElementAudioSourceNode.prototype, {
            connect(this: AudioNode, node: GainNode) {
              Object.assign(window, { musicGain: node.gain })
              return Reflect.apply(AudioNode.prototype.connect, this, [node])
            },
          })
        }),
    },
  )
  const song = (name: string, buffer: Uint8Array) => ({
    name,
    mimeType: 'audio/mpeg',
    buffer: Buffer.from(buffer),
  })
  const upload = page.getByRole('button', { name: /上传音乐/ })
  await openSettings(page)
  const sound = await toMp3(speak('la la la la la la la la', 220))
  await chooseFiles(page.getByRole('switch', { name: '播放音乐' }), song('雨天.MP3', sound))
  await page.getByRole('slider', { name: '背景音音量' }).fill('25')
  await expect.poll(() => page.evaluate('window.musicGain?.value')).toBe(0.25)
  await page.getByText('雨天.MP3').waitFor()
  for (const name of ['song.flac', '晴天'])
    await expectToast(page, '仅支持 MP3', () => chooseFiles(upload, song(name, sound)))
  await page.getByRole('button', { name: '关闭', exact: true }).click()

  const disc = page.locator('.music-spot .turning')
  await disc.waitFor()
  await page.locator('.play').click() // the doll speaks
  await disc.waitFor({ state: 'detached' })
  await page.locator('.equaliser').waitFor({ state: 'detached' })
  await disc.waitFor()

  await page.reload()
  await disc.waitFor()
  await page.getByRole('button', { name: '播放音乐' }).click()
  await page.locator('.music-spot button').waitFor({ state: 'detached' })
  expect(service.log.filter(({ route }) => route.endsWith('/background-music'))).toHaveLength(1)
})
