import type { Page } from 'playwright-core'
import { entryRoute } from '../../../src/shell/routes'

export const cpuSlowdown = 4

/** Long enough for the app to preload its main pages, in ms. */
export const preloadTime = 8000

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

/** Makes the page as slow as on a cheap phone. Pass it as `prepare` to `openAppIn`. */
export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown })
  // tsx wraps functions in a helper that the page does not have.
  await page.addInitScript({ content: 'globalThis.__name = value => value' })
}

export async function addLatency(page: Page, latency: number) {
  const session = await page.context().newCDPSession(page)
  await session.send('Network.enable')
  await session.send('Network.emulateNetworkConditions', {
    offline: false,
    latency,
    downloadThroughput: -1,
    uploadThroughput: -1,
  })
}

/** Runs in the page from its start: resolves with the time at which the browser first showed the element's text. */
export function whenTextShown(selector: string) {
  const marker = new MutationObserver(() => {
    const element = document.querySelector(selector)
    element?.setAttribute('elementtiming', 'text')
    if (element) marker.disconnect()
  })
  marker.observe(document, { childList: true, subtree: true })
  return new Promise<number>(resolve =>
    new PerformanceObserver(list => resolve(list.getEntries()[0].startTime)).observe({ type: 'element' }),
  )
}

/** Runs in the page: resolves with `performance.now()` after the first frame that has the element is painted. */
export function whenPainted(selector: string) {
  return new Promise<number>(resolve => {
    const check = () => {
      if (!document.querySelector(selector)) return void requestAnimationFrame(check)
      // A message posted from a frame callback arrives after that frame's layout and paint.
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => resolve(performance.now())
      port2.postMessage(null)
    }
    requestAnimationFrame(check)
  })
}

/** Milliseconds from a click on `target` until `result` is painted. */
export const timeClick = (page: Page, target: string, result: string) =>
  page.evaluate<number>(`(async () => {
    const start = performance.now()
    document.querySelector(${JSON.stringify(target)}).click()
    return (await (${whenPainted})(${JSON.stringify(result)})) - start
  })()`)

export const otherPage = `.page-view:not([data-route="${entryRoute}"])`

/**
 * Runs in the page: goes back, or else puts an empty web viewer in the top page's place (the home page if there is no
 * other). Not `history.back()`: on a slow page two such steps add up and leave the app.
 */
export async function leaveTopPage(goBack: boolean) {
  const below = (history.state.pages as string[]).slice(0, -1)
  if (goBack && below.length) return void (await navigation.back().finished?.catch(() => {}))
  const pages = [...below, below.length ? '/pages/webview/index' : '/']
  history.replaceState({ ...history.state, pages }, '')
  dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
}

/** Lets the top page work for a while and then returns to the home page, past any question about leaving. */
export async function closePages(page: Page, after = 400) {
  await page.waitForTimeout(after)
  for (const hangUp of await page.getByRole('button', { name: /挂断/ }).all()) await hangUp.click()
  const routes = () =>
    page.$$eval('.page-view', views => views.map(view => (view as HTMLElement).dataset.route))
  for (let tries = 0; (await routes()).join() !== entryRoute; tries++) {
    if (tries > 30) throw new Error(`There is no way back from ${page.url()}`)
    await page.evaluate(leaveTopPage, tries % 3 < 2)
    await page.waitForTimeout(200)
  }
}
