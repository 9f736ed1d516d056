import type { Browser, Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll } from 'vitest'
import type { LocalService } from '../../service'
import type { Route } from '../../src/api/routes'
import { launchBrowser, openAppIn, type AppOptions, type Opened } from './app'

let browser: Browser
const opened: Opened[] = []

beforeAll(async () => {
  browser = await launchBrowser()
})
afterEach(async () => {
  const apps = opened.splice(0)
  const problems = apps.flatMap(app => app.takeProblems())
  await Promise.all(apps.map(app => app.close()))
  if (problems.length) throw new Error(problems.join('\n\n'))
})
afterAll(() => browser?.close())

/** Opens the app for one test. The test fails if the app throws or calls something that the service does not know. */
export async function openApp(options?: AppOptions): Promise<Opened> {
  const app = await openAppIn(browser, options)
  opened.push(app)
  return app
}

/** Real touch input: the browser derives the pointer events, and cancels them when it scrolls. */
export async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page)
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
}

/** Waits for an element that shows only briefly. Call it before the step that shows the element. */
export const waitForTransient = (page: Page, selector: string, text = '') =>
  page.waitForFunction(
    ([selector, text]) => [...document.querySelectorAll(selector)].some(e => e.textContent!.includes(text)),
    [selector, text],
  )

export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })

/** Taps the target and waits for the toast that follows. */
export const tapFor = (target: Locator, toast: string) =>
  Promise.all([waitForTransient(target.page(), 'body', toast), target.click()])

export const bodiesOf = (service: LocalService, route: Route) =>
  service.log.filter(entry => entry.route === route).map(({ body }) => body)
