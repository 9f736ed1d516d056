/** What the doll editor's 3D view draws and holds on the GPU: at rest, after many changes, and after it is closed. */
import type { Page } from 'playwright-core'
import { partSpec, studioUrl } from '../../e2e/avatar-view/support'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { buildHarness, harness } from '../../e2e/support/harness'
import { tabs } from '../../service/studio/parts'
import { slowDown } from './support'

declare const gpu: {
  frames: number
  buffers: Set<unknown>
  textures: Set<unknown>
  context: WebGL2RenderingContext
}

/** Runs in the page: follows what WebGL is asked to create, delete and draw. */
function watchGpu() {
  Object.assign(window, { gpu: { frames: 0, buffers: new Set(), textures: new Set() } })
  const methods = WebGL2RenderingContext.prototype as unknown as Record<
    string,
    (...args: unknown[]) => unknown
  >
  const after = (name: string, note: (object: unknown) => void) => {
    const original = methods[name]
    methods[name] = function (...args) {
      const result = original.apply(this, args)
      gpu.context = this as unknown as WebGL2RenderingContext
      note(result ?? args[0])
      return result
    }
  }
  after('clear', () => gpu.frames++)
  for (const [kind, held] of Object.entries({ Buffer: gpu.buffers, Texture: gpu.textures })) {
    after(`create${kind}`, object => held.add(object))
    after(`delete${kind}`, object => held.delete(object))
  }
}

const nextFrame = (page: Page) => page.evaluate(() => new Promise(requestAnimationFrame))

async function row(page: Page, moment: string) {
  await page.waitForTimeout(2000)
  await nextFrame(page)
  const before = await page.evaluate(() => gpu.frames)
  await page.waitForTimeout(2000)
  const held = await page.evaluate(
    before => ({
      'frames in 2 s': gpu.frames - before,
      buffers: gpu.buffers.size,
      textures: gpu.textures.size,
      context: gpu.context.isContextLost() ? 'released' : 'open',
    }),
    before,
  )
  return { moment, ...held }
}

const choices = tabs
  .filter(({ category, subCategory }) => category === '服装' || subCategory === '发型')
  .map(({ category, subCategory, parts }) =>
    parts.map(({ id }) => partSpec(`${category}-${subCategory}`, id)),
  )

/** Each change puts on another part and composes the makeup anew. */
async function changeParts(page: Page, count: number) {
  const all = choices.flat()
  for (let change = 0; change < count; change++) {
    await page.evaluate(
      async ({ part, mask }) => {
        await view.replacePart(part)
        const makeupLayers = [{ base: '', target: 'face', mask, color: '#EE5F6C' } as const]
        await view.applyTexture({
          makeupLayers,
          isMakeup: true,
          skinColor: '#D9A08A',
          targetSlotKeys: [],
          url: '',
          textureTarget: 'all',
        })
      },
      { part: all[change % all.length], mask: studioUrl('masks/blush-round.both.png') },
    )
    await nextFrame(page)
  }
}

export default async function () {
  await buildHarness()
  const browser = await launchBrowser()
  const prepare = (page: Page) => slowDown(page).then(() => page.addInitScript(watchGpu))
  const app = await openAppIn(browser, harness('AvatarView', {}, { prepare }))
  const { page } = app
  const doll = [
    partSpec('素体', 'body'),
    partSpec('头部-开眼', 'head-open'),
    ...choices.map(([first]) => first),
  ]
  await page.waitForFunction(() => 'view' in window)
  await page.evaluate(parts => view.initModel(parts), doll)
  const rows = [await row(page, 'dressed')]
  await changeParts(page, choices.flat().length)
  rows.push(await row(page, 'after trying each part'))
  await changeParts(page, 100)
  rows.push(await row(page, 'after 100 more changes'))
  // The renderer's own placeholders, a buffer and four textures, are not deleted: they end with the context.
  await page.goBack()
  rows.push(await row(page, 'closed'))
  await app.close()
  await browser.close()
  return rows
}
