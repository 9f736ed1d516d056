import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import type { MakeupLayerSpec } from '../../src/diyVudPage/avatar/view/commands'
import { openApp } from '../support'
import { harness } from '../support/harness'
import { partSpec, studioUrl } from './support'

const [red, green, blue] = [0, 1, 2]

/** For each primary colour, the number of pixels in which it clearly leads: in the left and in the right half. */
async function countColors(page: Page) {
  const picture = await page.evaluate(() => view.captureImage())
  const { data, width } = PNG.sync.read(Buffer.from(picture.split(',')[1], 'base64'))
  const counts = [red, green, blue].map(() => ({ left: 0, right: 0 }))
  for (let pixel = 0; pixel < data.length / 4; pixel++) {
    const rgb = [...data.subarray(pixel * 4, pixel * 4 + 3)]
    const [first, second] = rgb.toSorted((a, b) => b - a)
    if (data[pixel * 4 + 3] === 255 && first - second > 60)
      counts[rgb.indexOf(first)][pixel % width < width / 2 ? 'left' : 'right']++
  }
  return counts
}

const paint = (page: Page, makeupLayers: MakeupLayerSpec[]) =>
  page.evaluate(
    makeupLayers =>
      view.applyTexture({
        makeupLayers,
        isMakeup: true,
        skinColor: '#909090',
        targetSlotKeys: [],
        url: '',
        textureTarget: 'all',
      }),
    makeupLayers,
  )

test('parts, colours and masked tints reach the pixels, survive a lost context, and a drag turns the doll', async () => {
  const { page } = await openApp(harness('AvatarView'))
  const none = { left: 0, right: 0 }
  await page.waitForFunction(() => 'view' in window)
  await page.evaluate(head => view.initModel([head]), partSpec('头部-开眼', 'head-open', '#909090'))
  expect(await countColors(page)).toEqual([none, none, none])

  const blush = {
    base: '',
    target: 'face',
    mask: studioUrl('masks/blush-round.both.png'),
    color: '#00FF00',
  } as const
  const lens = {
    base: '',
    target: 'eyes',
    leftMask: studioUrl('masks/lens-ring.left.png'),
    rightMask: studioUrl('masks/lens-ring.right.png'),
    color: '#000090',
    maskMode: 'left',
  } as const
  await paint(page, [blush, lens])
  // The doll's left eye is on the viewer's right. The poll waits for the camera to arrive.
  await expect.poll(async () => (await countColors(page))[blue].right).toBeGreaterThan(300)
  const painted = await countColors(page)
  expect(painted[blue].left).toBe(0)
  for (const cheek of Object.values(painted[green]))
    expect(cheek).toSatisfy((count: number) => count > 50 && count < 1500)

  await expect(paint(page, [{ ...blush, mask: studioUrl('masks/missing.png') }])).rejects.toThrow(
    'Texture load failed',
  )
  await page.evaluate(wig => view.replacePart(wig), partSpec('头部-发型', 'wig-bob', '#700000'))
  const dressed = await countColors(page)
  expect(dressed[red].left).toBeGreaterThan(2000)
  expect(dressed[blue].right).toBeGreaterThan(200)

  const capture = () => page.evaluate(() => view.captureImage())
  await expect.poll(async () => (await capture()) === (await capture())).toBe(true)
  const before = await capture()
  const context = await page.evaluateHandle(async () => {
    const canvas = document.querySelector('canvas')!
    const extension = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!
    extension.loseContext()
    await new Promise(resolve => canvas.addEventListener('webglcontextlost', resolve))
    return extension
  })
  await expect(capture()).rejects.toThrow('renderer not ready')
  await context.evaluate(extension => extension.restoreContext())
  // Equal pixels: geometry, makeup and the room's reflections are all back.
  await expect.poll(async () => (await capture()) === before).toBe(true)

  await page.mouse.move(50, 200)
  await page.mouse.down()
  await page.mouse.move(260, 200)
  await page.mouse.up()
  expect((await countColors(page))[blue]).toEqual(none)

  await page.evaluate(() => view.removePart('头部-发型'))
  expect((await countColors(page))[red]).toEqual(none)
})
