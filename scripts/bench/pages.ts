/**
 * How long each page takes from the tap that first opens it to its first painted frame, as the median of three starts
 * of the app. The pages are visited in the order in which they lead to one another, so that each has been preloaded
 * as it would be for a user who has looked at the page before it.
 * "with AfterPaint" also counts whatever data and pictures have arrived by then; the samples are slow SVG drawings.
 */
import { readFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { allRoutes, urlOf } from '../../e2e/flows/routes'
import { dist, launchBrowser } from '../../e2e/support/app'
import { entryRoute, type Route } from '../../src/shell/routes'
import { median, preloadTime } from './support'
import { openBareApp } from './support/bare-app'

const starts = 3

export default async function () {
  const links = JSON.parse(readFileSync(`${dist}/page-links.json`, 'utf8')) as Record<Route, Route[]>
  /** For each page that taps lead to, the first one that links to it. */
  const openers = new Map<Route, Route | undefined>([[entryRoute, undefined]])
  for (const route of openers.keys())
    for (const next of links[route]) if (!openers.has(next)) openers.set(next, route)
  const routes = [...new Set([...openers.keys(), ...allRoutes])]
  const times = new Map(routes.map(route => [route, [] as number[][]]))

  async function walk(routes: Route[], signedIn: boolean) {
    const browser = await launchBrowser()
    const app = await openBareApp(browser, { signedIn })
    await sleep(preloadTime)
    for (const route of routes) {
      // The sample id is another user's, whose page is the lighter one.
      const url = route === 'pages/world/user/index' ? `/${route}` : urlOf(route)
      times.get(route)!.push(await app.timeOpening(url))
      const toPreload = [...openers.values()].filter(opener => opener === route).length
      await sleep(toPreload ? 1200 + toPreload * 300 : 450)
      await app.closePages()
    }
    await app.close()
    await browser.close()
  }
  const isForVisitors = (route: Route) => route.startsWith('pages/auth/') && !route.includes('import')
  for (let start = 0; start < starts; start++) {
    await walk(routes.filter(isForVisitors), false)
    await walk(
      routes.filter(route => !isForVisitors(route)),
      true,
    )
  }

  const rows = [...times].map(([route, all]) => ({
    route,
    'first frame': median(all.map(([first]) => first ?? Infinity)),
    'each start': all.map(([first]) => first ?? 'not shown').join(', '),
    'with AfterPaint': median(all.map(([, later]) => later ?? Infinity)),
    preloaded: openers.has(route),
  }))
  const medianOf = (key: 'first frame' | 'with AfterPaint') => ({ [key]: median(rows.map(row => row[key])) })
  return [
    ...rows.sort((a, b) => b['first frame'] - a['first frame'] || 0),
    {
      route: 'median ms (target: each first frame under 100)',
      ...medianOf('first frame'),
      ...medianOf('with AfterPaint'),
    },
  ]
}
