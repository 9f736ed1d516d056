/** What the first screen weighs and how fast it is on a slowed processor, beside an almost empty Vue page. */
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { build } from 'vite'
import { dist, launchBrowser, openAppIn } from '../../e2e/support/app'
import buildApp from '../../e2e/support/build'
import { loadedWeight } from '../../e2e/support/weight'
import { LocalService } from '../../service'
import { measureChat } from './chat'

const runs = 5
const slowdown = 4

export const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]

export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  // tsx marks the functions of this file with a helper that the page does not have.
  await page.addInitScript({ content: 'globalThis.__name = value => value' })
}

/** ms until the element is painted: since the page began to load, or since a tap on `tap`. */
const painted = (page: Page, selector: string, tap?: string): Promise<number> =>
  page.evaluate(
    ([selector, tap]) =>
      new Promise<number>(resolve => {
        const start = tap ? performance.now() : 0
        if (tap) document.querySelector<HTMLElement>(tap)!.click()
        const look = () =>
          requestAnimationFrame(() =>
            document.querySelector(selector!) ? resolve(performance.now() - start) : look(),
          )
        look()
      }),
    [selector, tap] as const,
  )

async function measure(folder: string, first: string, tap: string, next: string) {
  const weights: number[] = []
  const firsts: number[] = []
  const nexts: number[] = []
  const browser = await launchBrowser()
  for (let run = 0; run < runs; run++) {
    const service = await new LocalService({ dist: folder }).listen()
    const { page, close } = await openAppIn(browser, { service, prepare: slowDown })
    firsts.push(await painted(page, first))
    weights.push(await loadedWeight(page))
    await page.waitForLoadState('networkidle')
    nexts.push(await painted(page, next, tap))
    await close()
    await service.close()
  }
  await browser.close()
  return { weight: median(weights), first: median(firsts), next: median(nexts) }
}

const emptyDist = dist + '-empty'
await buildApp()
await build({
  configFile: false,
  logLevel: 'warn',
  root: fileURLToPath(new URL('./empty', import.meta.url)),
  build: { outDir: emptyDist, emptyOutDir: true },
})
const home = '[data-route="pages/home/index/index"]'
const app = await measure(
  dist,
  `${home} h1`,
  `${home} .footer-bar button:last-of-type`,
  '[data-route="pages/world/user/index"] h1',
)
const empty = await measure(emptyDist, '.first', 'button', '.second')
const row = (name: string, unit: string, key: keyof typeof app) => ({
  measure: name,
  app: `${app[key].toFixed(0)} ${unit}`,
  'empty page': `${empty[key].toFixed(0)} ${unit}`,
})
console.log(`Medians of ${runs} runs, processor slowed ${slowdown} times`)
console.table([
  row('script and style of the first screen, gzip', 'kB', 'weight'),
  row('first painted home page', 'ms', 'first'),
  row('from a tap to the next page', 'ms', 'next'),
])
console.log('An answer that arrives in 200 pieces')
console.table(await measureChat())
