import type { Page } from 'playwright-core'

export const cpuSlowdown = 4

/** Long enough for the app to preload the pages that the home page may open, in ms. */
export const preloadTime = 8000

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

/** Makes the page as slow as on a cheap phone. Pass it as `prepare` to `openAppIn`. */
export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: cpuSlowdown })
  // tsx wraps functions in a helper that the page does not have.
  await page.addInitScript({ content: 'globalThis.__name = value => value' })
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

/**
 * Runs in the page: resolves with `performance.now()` after the first frame that has the element is painted, or with
 * nothing after `limit` ms.
 */
export function whenPainted(selector: string, limit = Infinity) {
  const end = performance.now() + limit
  return new Promise<number | void>(resolve => {
    const check = () => {
      if (performance.now() > end) return resolve()
      if (!document.querySelector(selector)) return void requestAnimationFrame(check)
      // A message posted from a frame callback arrives after that frame's layout and paint.
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = () => resolve(performance.now())
      port2.postMessage(null)
    }
    requestAnimationFrame(check)
  })
}
