/** The memory galaxy: draw calls for each frame, frames while it is covered, and WebGL contexts that it leaves. */
import type { Page } from 'playwright-core'
import { button, topPage, waitForPage } from '../../e2e/support/actions'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { slowDown } from './support'

declare const glProbe: { frames: number; draws: number; contexts: Set<WebGL2RenderingContext> }

/** Every frame begins with one `clear`. */
const probe = `{
  const probe = (globalThis.glProbe = { frames: 0, draws: 0, contexts: new Set() })
  const { prototype } = WebGL2RenderingContext
  for (const [name, counter] of [['clear', 'frames'], ['drawElements', 'draws'], ['drawArrays', 'draws']]) {
    const original = prototype[name]
    prototype[name] = function (...args) {
      probe[counter]++
      probe.contexts.add(this)
      return original.apply(this, args)
    }
  }
}`

async function countForASecond(page: Page) {
  await page.evaluate(() => (glProbe.frames = glProbe.draws = 0))
  await page.waitForTimeout(1000)
  return page.evaluate(() => ({ frames: glProbe.frames, draws: glProbe.draws }))
}

async function measure(agentId: string, memories: number, visits: number) {
  const browser = await launchBrowser()
  const { page, go, close } = await openAppIn(browser, {
    context: { reducedMotion: 'no-preference' },
    prepare: page => Promise.all([slowDown(page), page.addInitScript(probe)]),
  })
  const goBackTo = async (route: string) => {
    await page.goBack()
    await waitForPage(page, route)
  }
  async function openGalaxy() {
    const before = await page.evaluate(() => glProbe.contexts.size)
    await go(`/pages/world/growth/index/index?agentId=${agentId}`)
    await button(topPage(page), '回到全景').waitFor()
    await page.waitForFunction(before => glProbe.contexts.size > before, before)
  }

  await openGalaxy()
  const shown = await countForASecond(page)
  await go('/pages/help/index')
  await waitForPage(page, 'pages/help/index')
  const covered = await countForASecond(page)
  await goBackTo('pages/world/growth/index/index')
  for (let visit = 1; visit <= visits; visit++) {
    if (visit > 1) await openGalaxy()
    await goBackTo('pages/home/index/index')
  }
  await page.waitForFunction(() => !document.querySelector('#memory-galaxy-renderer'))
  const left = await page.evaluate(() => [...glProbe.contexts].filter(gl => !gl.isContextLost()).length)
  await close()
  await browser.close()
  return {
    memories,
    'draw calls for each frame': shown.draws / shown.frames,
    'frames while covered': covered.frames,
    visits,
    'contexts left': left,
  }
}

export default async () => [await measure('2002', 30, 1), await measure('2001', 300, 20)]
