import { decode } from 'jpeg-js'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, fingerOn, openApp, pickFromAlbum, topPage, waitForTransient } from '../support'
import { harness } from '../support/harness'
import { pictureFile, twoHalves } from '../support/pictures'

async function openCrop(mode: string, picture = `data:image/png;base64,${twoHalves().toString('base64')}`) {
  const app = await openApp(harness('Crop', { mode, picture }))
  await button(app.page, 'crop').click()
  return app
}

const framed = (page: Page) => page.getByRole('img', { name: /裁剪|编辑/ })

async function pinchTogether(page: Page) {
  await framed(page).waitFor()
  const finger = await fingerOn(page)
  await finger('touchStart', { x: 95, y: 400 }, { x: 295, y: 400 })
  await finger('touchMove', { x: 185, y: 400 }, { x: 205, y: 400 })
  await finger('touchEnd')
}

/** Confirms, and reads the JPEG that the page below received. */
async function confirm(page: Page) {
  await framed(page).waitFor()
  await button(page, '确认').click()
  const base64 = await page
    .getByRole('link', { name: 'result' })
    .evaluate(async (link: HTMLAnchorElement) => {
      const bytes = new Uint8Array(await (await fetch(link.href)).arrayBuffer())
      return btoa(bytes.reduce((text, byte) => text + String.fromCharCode(byte), ''))
    })
  const { width, height, data } = decode(Buffer.from(base64, 'base64'))
  function colorAt(x: number, y: number) {
    const [red, , blue] = data.subarray(4 * (Math.round(y * height) * width + Math.round(x * width)))
    if (Math.abs(red - blue) < 90) return red > 50 ? 'mixed' : 'black'
    return (Math.max(red, blue) < 245 ? 'dim ' : '') + (red > blue ? 'red' : 'blue')
  }
  return { size: [width, height], colorAt }
}

test('a turned picture is exported at the preset’s size, and a plan’s cannot shrink below the frame', async () => {
  const { page } = await openCrop('plan-cover')
  await page.getByText('3 : 4 · 长边 2440').waitFor()
  await button(page, '旋转 90°').click()
  await pinchTogether(page)
  const { size, colorAt } = await confirm(page)
  expect(size).toEqual([1830, 2440])
  expect([colorAt(0.01, 0.01), colorAt(0.99, 0.01), colorAt(0.01, 0.99)]).toEqual(['red', 'red', 'blue'])
})

test('dragging chooses the part, up to the picture’s edge', async () => {
  const { page } = await openCrop('plan-gallery')
  await framed(page).waitFor()
  await page.mouse.move(20, 400)
  await page.mouse.down()
  await page.mouse.move(389, 500)
  await page.mouse.up()
  const { size, colorAt } = await confirm(page)
  expect(size).toEqual([1525, 2440])
  expect([colorAt(0.01, 0.01), colorAt(0.99, 0.99)]).toEqual(['red', 'red'])
})

test('a zoomed-out vault photo stands on a blurred copy of itself', async () => {
  const { page } = await openCrop('vault-photo')
  await pinchTogether(page)
  const { size, colorAt } = await confirm(page)
  expect(size).toEqual([2440, 1830])
  expect([0.1, 0.49, 0.9].map(x => colorAt(x, 0.5))).toEqual(['red', 'red', 'blue'])
  expect([0.1, 0.495, 0.9].map(x => colorAt(x, 0.05))).toEqual(['dim red', 'mixed', 'dim blue'])
})

test('a story’s cover is uploaded; after a refusal the page stays for another try', async () => {
  const { page, service } = await openCrop('story')
  service.next('POST /app/story/upload-cover', { code: 55005, msg: '图片未通过审核' })
  await framed(page).waitFor()
  await Promise.all([waitForTransient(page, 'body', '图片未通过审核'), button(page, '确认').click()])
  expect((await confirm(page)).size).toEqual([1525, 2440])
  expect(service.log.findLast(({ route }) => route.endsWith('upload-cover'))?.body).toMatchObject({
    usage: 'cover',
    storyId: '7',
  })
})

test.each([
  ['story', 'cancel', (page: Page) => button(page, '取消').click()],
  ['vault-photo', 'back', (page: Page) => page.goBack()],
])('leaving the %s crop by %s reaches the caller as no result', async (mode, _, leave) => {
  const { page } = await openCrop(mode)
  await framed(page).waitFor()
  await leave(page)
  await page.getByText('cancelled').waitFor()
})

test('over a crop that has been left open, another page gets the result of its own', async () => {
  const { page, go } = await openCrop('story')
  await framed(page).waitFor()
  await go('/pages/help/index')
  await button(topPage(page), 'crop').click()
  expect((await confirm(page)).size).toEqual([1525, 2440])
  await page.goBack()
  await button(page, '取消').click()
  await page.getByText('cancelled').waitFor()
})

test('a picture that does not load is not exported, and another can be chosen', async () => {
  const { page } = await openCrop('vault-photo', 'photos/missing.png')
  await Promise.all([waitForTransient(page, 'body', '还没有选图'), button(page, '确认').click()])
  await button(page, '重选').click()
  await pickFromAlbum(page, pictureFile('doll.png'))
  expect((await confirm(page)).colorAt(0.1, 0.5)).toBe('red')
})

test('a reload closes the page, as nobody waits for its result any more', async () => {
  const { page } = await openCrop('vault-photo')
  await framed(page).waitFor()
  await page.reload()
  await page.waitForURL(/help/)
  await button(page, 'crop').click()
  await framed(page).waitFor()
})
