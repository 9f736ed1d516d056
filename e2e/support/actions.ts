import type { Locator, Page } from 'playwright-core'
import type { LocalService } from '../../service'
import type { Route } from '../../src/api/routes'

/** Covered pages keep their elements, so look for a repeated name inside this one. */
export const topPage = (page: Page) => page.locator('.page-view:not([aria-hidden])')

export const waitForPage = (page: Page, route: string) =>
  topPage(page)
    .and(page.locator(`[data-route="${route}"]`))
    .waitFor()

export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })

export const dialog = (page: Page, name: string | RegExp) => page.getByRole('dialog', { name })

export const tab = (page: Page, name: string, selected?: boolean) => page.getByRole('tab', { name, selected })

export const requestsTo = (service: LocalService, route: Route) =>
  service.log.filter(request => request.route === route)

export const bodiesOf = (service: LocalService, route: Route) =>
  requestsTo(service, route).map(({ body }) => body)

/** Waits for an element that shows only briefly. Call it before the step that shows the element. */
export const waitForTransient = (page: Page, selector: string, text = '') =>
  page.waitForFunction(
    ([selector, text]) => [...document.querySelectorAll(selector)].some(e => e.textContent!.includes(text)),
    [selector, text],
  )

/** Runs a step and waits for the toast that it causes. */
export const expectToast = (page: Page, text: string, step: () => Promise<unknown>) =>
  Promise.all([waitForTransient(page, '.app-toast', text), step()])

export const tapFor = (target: Locator, toast: string) =>
  expectToast(target.page(), toast, () => target.click())

/** Taps at fractions of the target's width and height. */
export async function tapAt(target: Locator, x: number, y: number) {
  const { width, height } = (await target.boundingBox())!
  await target.click({ position: { x: width * x, y: height * y } })
}

/** Types into the focused field as a phone's keyboard does, which goes on composing the last word. */
export async function typeComposing(page: Page, text: string) {
  const start = text.lastIndexOf(' ') + 1
  const session = await page.context().newCDPSession(page)
  if (start) await session.send('Input.insertText', { text: text.slice(0, start) })
  const word = text.slice(start)
  await session.send('Input.imeSetComposition', {
    text: word,
    selectionStart: word.length,
    selectionEnd: word.length,
  })
}

export type ChosenFiles = Parameters<Locator['setInputFiles']>[0]

/** Taps a control that opens the system's file chooser, and answers it. */
export async function chooseFiles(control: Locator, files: ChosenFiles) {
  const [chooser] = await Promise.all([control.page().waitForEvent('filechooser'), control.click()])
  await chooser.setFiles(files)
}

/** Answers the app's question for a picture's source. */
export const pickFromAlbum = (page: Page, files: ChosenFiles) =>
  chooseFiles(button(page, '从相册选择'), files)

/** Keeps the pointer down until `result` shows. */
export async function hold(target: Locator, result: Locator) {
  await target.hover()
  await target.page().mouse.down()
  await result.waitFor()
  await target.page().mouse.up()
}

/** Puts the app into the background, or brings it back. */
export const setHidden = (page: Page, hidden: boolean) =>
  page.evaluate(value => {
    Object.defineProperty(document, 'hidden', { value, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, hidden)

/** Moves the page's clock on, but runs none of its timers. */
export const skipTime = (page: Page, ms: number) =>
  page.evaluate(ms => {
    const { now } = Date
    Date.now = () => now() + ms
  }, ms)

/** Holds back the requests to `url`, or the next `times` of them, until the returned function is called. */
export async function holdRequests(page: Page, url: string | RegExp, times?: number) {
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  await page.route(url, route => released.then(() => route.continue()), { times })
  return release
}

/** Real touch input: the browser derives the pointer events, and cancels them when it scrolls. */
export async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page)
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
}

/** Drags a finger from a point of the screen, and returns its release. */
export async function dragFrom(page: Page, x: number, y: number, deltaX: number, deltaY = 0) {
  const finger = await fingerOn(page)
  const moveTo = (part: number) => finger('touchMove', { x: x + deltaX * part, y: y + deltaY * part })
  // Sent together: on a busy machine, a pause between the two would count as a long press.
  await Promise.all([finger('touchStart', { x, y }), moveTo(0.25)])
  for (const part of [0.5, 0.75, 1]) await moveTo(part)
  return () => finger('touchEnd')
}

export const swipeFrom = async (...drag: Parameters<typeof dragFrom>) => (await dragFrom(...drag))()
