/**
 * How long each page takes from the tap that opens it to its first painted frame: the first time, and once more.
 * The pages are visited in the order in which they lead to one another, so that each has been preloaded as it would
 * be for a user who has looked at the page before it.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { allRoutes, urlOf } from '../../e2e/flows/routes'
import { dist, launchBrowser, openAppIn, pushPage } from '../../e2e/support/app'
import { entryRoute, type Route } from '../../src/shell/routes'
import { closePages, median, otherPage, preloadTime, slowDown, whenPainted } from './support'

async function whenPreloaded(page: Page) {
  const countScripts = () => page.locator('link[rel=modulepreload]').count()
  for (let before = -1, now = 0; before !== now; [before, now] = [now, await countScripts()])
    await page.waitForTimeout(700)
}

export default async function () {
  const links = JSON.parse(readFileSync(`${dist}/page-links.json`, 'utf8')) as Record<Route, Route[]>
  const linked = new Set<Route>([entryRoute])
  for (const route of linked) for (const next of links[route]) linked.add(next)

  const browser = await launchBrowser()
  const context = { reducedMotion: 'no-preference' } as const
  const { page, close } = await openAppIn(browser, { prepare: slowDown, preload: true, context })
  await page.waitForTimeout(preloadTime)
  await whenPreloaded(page)

  const timeOpening = (url: string) =>
    page.evaluate<number>(`(async () => {
      let start // after pushPage's own writes to the history; the app then makes one, as after a tap
      addEventListener('popstate', () => (start = performance.now()), { capture: true, once: true })
      ;(${pushPage})(${JSON.stringify(url)})
      const closedItself = new Promise(resolve => setTimeout(resolve, 5000, start))
      return Math.round((await Promise.race([(${whenPainted})(${JSON.stringify(otherPage)}), closedItself])) - start)
    })()`)

  let rows = []
  for (const route of new Set([...linked, ...allRoutes].filter(route => route !== entryRoute))) {
    const first = await timeOpening(urlOf(route))
    await whenPreloaded(page)
    await closePages(page, 0)
    const again = await timeOpening(urlOf(route))
    await closePages(page)
    rows.push({ route: linked.has(route) ? route : `${route} (no tap opens it)`, first, again })
  }
  await close()
  await browser.close()
  rows = rows.filter(row => row.first && row.again)
  const [first, again] = [median(rows.map(row => row.first)), median(rows.map(row => row.again))]
  return [...rows.sort((a, b) => b.first - a.first), { route: 'median ms (target 100)', first, again }]
}
