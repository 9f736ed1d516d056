import type { Browser, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll } from 'vitest'
import { launchBrowser, openAppIn, type AppOptions, type Opened } from './app'

let browser: Browser
const opened: Opened[] = []

beforeAll(async () => {
  browser = await launchBrowser()
})
afterEach(async () => {
  await Promise.all(opened.splice(0).map(app => app.close()))
})
afterAll(() => browser?.close())

/** The app for one test; closed after it. */
export async function openApp(options?: AppOptions): Promise<Opened> {
  const app = await openAppIn(browser, options)
  opened.push(app)
  return app
}

/** A real finger: the browser makes its pointer events, and cancels them where it scrolls itself. */
export async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page)
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
}

/** For what shows only for a moment: the page itself keeps watch, from before it can show. */
export const waitForTransient = (page: Page, selector: string, text = '') =>
  page.waitForFunction(
    ([selector, text]) => [...document.querySelectorAll(selector)].some(e => e.textContent!.includes(text)),
    [selector, text],
  )
