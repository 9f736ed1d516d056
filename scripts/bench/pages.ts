/** How long each page takes from the tap that opens it to its first painted frame: the first time, and once more. */
import { allRoutes, urlOf } from '../../e2e/flows/routes'
import { launchBrowser, openAppIn, pushPage } from '../../e2e/support/app'
import { entryRoute } from '../../src/shell/routes'
import { closePages, median, otherPage, preloadTime, slowDown, whenPainted } from './support'

export default async function () {
  const browser = await launchBrowser()
  const { page, close } = await openAppIn(browser, { prepare: slowDown, preload: true })
  await page.waitForTimeout(preloadTime)

  async function timeOpening(url: string) {
    const time = await page.evaluate<number>(`(async () => {
      const start = performance.now()
      ;(${pushPage})(${JSON.stringify(url)})
      const closedItself = new Promise(resolve => setTimeout(resolve, 5000, start))
      return Math.round((await Promise.race([(${whenPainted})(${JSON.stringify(otherPage)}), closedItself])) - start)
    })()`)
    await closePages(page)
    return time
  }

  let rows = []
  for (const route of allRoutes.filter(route => route !== entryRoute))
    rows.push({ route, first: await timeOpening(urlOf(route)), again: await timeOpening(urlOf(route)) })
  await close()
  await browser.close()
  rows = rows.filter(row => row.first && row.again)
  const [first, again] = [median(rows.map(row => row.first)), median(rows.map(row => row.again))]
  return [...rows.sort((a, b) => b.first - a.first), { route: 'median ms (target 100)', first, again }]
}
