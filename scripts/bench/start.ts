/** The first screen's weight and speed beside an almost empty Vue page. Runs alternate, so both see the same load. */
import { fileURLToPath } from 'node:url'
import type { Browser } from 'playwright-core'
import { build } from 'vite'
import { dist, launchBrowser, openAppIn } from '../../e2e/support/app'
import { loadedWeight } from '../../e2e/support/weight'
import { LocalService } from '../../service'
import { addLatency, median, preloadTime, slowDown, timeClick, whenTextShown } from './support'

const runs = 7
const home = '[data-route="pages/home/index/index"]'
const app = {
  folder: dist,
  first: `${home} h1 .name`,
  button: `${home} .footer-bar button:last-of-type`,
  next: '[data-route="pages/world/user/index"] h1',
}
const empty = { folder: dist + '-empty', first: '.first', button: 'button', next: '.second' }

async function visit(browser: Browser, site: typeof app, latency: number) {
  const service = await new LocalService({ dist: site.folder }).listen()
  const { page, close } = await openAppIn(browser, {
    service,
    preload: true,
    async prepare(page) {
      await slowDown(page)
      await addLatency(page, latency)
      await page.addInitScript(`globalThis.firstPaint = (${whenTextShown})(${JSON.stringify(site.first)})`)
    },
  })
  const first = await page.evaluate<number>('firstPaint')
  const weight = await loadedWeight(page, first)
  await page.waitForTimeout(site === app ? preloadTime : 0)
  const next = await timeClick(page, site.button, site.next)
  await close()
  await service.close()
  return { first, weight, next }
}

export default async function () {
  await build({
    configFile: false,
    logLevel: 'warn',
    root: fileURLToPath(new URL('./support/empty', import.meta.url)),
    build: { outDir: empty.folder, emptyOutDir: true },
  })
  const browser = await launchBrowser()
  const rows = []
  for (const [latency, target] of [
    [0, 3],
    [150, 2],
  ]) {
    const pairs: Awaited<ReturnType<typeof visit>>[][] = []
    for (let run = 0; run < runs; run++)
      pairs.push([await visit(browser, app, latency), await visit(browser, empty, latency)])
    const row = (measure: string, key: 'first' | 'weight' | 'next') => ({
      measure,
      app: Math.round(median(pairs.map(([app]) => app[key]))),
      'empty page': Math.round(median(pairs.map(([, empty]) => empty[key]))),
      ratio: Number(median(pairs.map(([app, empty]) => app[key] / empty[key])).toFixed(1)),
    })
    if (!latency) rows.push(row('kB of script, style and texts (gzip)', 'weight'))
    rows.push({ ...row(`ms until the doll's name is painted, ${latency} ms latency`, 'first'), target })
    rows.push(row(`ms from a tap to the next page, ${latency} ms latency`, 'next'))
  }
  await browser.close()
  return rows
}
