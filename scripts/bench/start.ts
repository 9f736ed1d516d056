/** The first screen's weight and speed beside an almost empty Vue page. Runs alternate, so both see the same load. */
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { Browser } from 'playwright-core'
import { build } from 'vite'
import { dist, launchBrowser } from '../../e2e/support/app'
import { weightOf } from '../../e2e/support/weight'
import { median, preloadTime, whenTextShown } from './support'
import { openBareApp } from './support/bare-app'

const runs = 7
const home = '[data-route="pages/home/index/index"]'
const app = {
  folder: dist,
  first: `${home} h1 .name`,
  button: `${home} .footer-bar button:last-of-type`,
  next: '[data-route="pages/world/user/index"] h1',
}
/**
 * The folder lies outside Vite's root, where Vite empties an output folder only when `emptyOutDir`
 * is set.
 */
const empty = { folder: dist + '-empty', first: '.first', button: 'button', next: '.second' }

/**
 * Loads one site in a fresh context and takes all three figures from that single load. The paint
 * observer has to be in the init script, because an element that is painted before it gets its
 * `elementtiming` mark is not reported.
 */
async function visit(browser: Browser, site: typeof app, latency: number) {
  const initScript = `globalThis.firstPaint = (${whenTextShown})(${JSON.stringify(site.first)})`
  const { evaluate, close } = await openBareApp(browser, { folder: site.folder, latency, initScript })
  // The app's tap is measured after its preloading, so this wait decides what `next` means. It
  // leaves `first` alone, which was recorded when the paint happened.
  await sleep(site === app ? preloadTime : 1000)
  const first = await evaluate<number>('firstPaint')
  // Resources that began after the first paint, such as preloaded pages, are left out. The
  // document itself is not among the resource entries, so its address is passed separately.
  const weight = await weightOf(
    await evaluate<string>('location.href'),
    await evaluate<string[]>(
      `performance.getEntriesByType('resource').filter(entry => entry.startTime < ${first}).map(entry => entry.name)`,
    ),
  )
  // Click and clock both run in the page, so the round trip of the DevTools message is not
  // counted.
  const next = await evaluate<number>(`(async () => {
    const start = performance.now()
    document.querySelector(${JSON.stringify(site.button)}).click()
    return (await whenPainted(${JSON.stringify(site.next)})) - start
  })()`)
  await close()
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
    // The ratio is the median of the ratios within each pair, not the ratio of the two medians.
    // Pairs of 300/100, 400/200 and 900/300 give 3, although the medians 400 and 200 would give 2.
    const row = (measure: string, key: 'first' | 'weight' | 'next') => ({
      measure,
      app: Math.round(median(pairs.map(([app]) => app[key]))),
      'empty page': Math.round(median(pairs.map(([, empty]) => empty[key]))),
      ratio: Number(median(pairs.map(([app, empty]) => app[key] / empty[key])).toFixed(1)),
    })
    // Latency does not enter into the weight, so one row from the first pass is enough.
    if (!latency) rows.push(row('kB of script, style and texts (gzip)', 'weight'))
    rows.push({ ...row(`ms until the doll's name is painted, ${latency} ms latency`, 'first'), target })
    rows.push(row(`ms from a tap to the next page, ${latency} ms latency`, 'next'))
  }
  await browser.close()
  return rows
}
