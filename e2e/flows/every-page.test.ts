import type { Page, Request } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { callRoute, type Route } from '../../src/shell/routes'
import { openApp } from '../support'
import type { AppOptions, Opened } from '../support/app'
import { faultsOfTopPage, textKeyPattern } from './page-faults'
import { builtRoutes, urlOf } from './routes'

const isCall = (request: Request) => request.resourceType() === 'fetch' && request.url().includes('/chat/')

const failEveryCall = (page: Page) =>
  page.route('**/chat/**', route =>
    isCall(route.request()) ? route.fulfill({ status: 502, body: 'Bad Gateway' }) : route.continue(),
  )

/** Opens the pages one on top of the other. Each must settle, show something and have a way back. */
async function visit({ page, go, takeProblems }: Opened, routes: Route[], id?: string) {
  const pending = new Set<Request>()
  page.on('request', request => isCall(request) && pending.add(request))
  page.on('requestfinished', request => pending.delete(request))
  page.on('requestfailed', request => pending.delete(request))
  const faults = async () =>
    pending.size ? ['waiting for the service'] : page.evaluate(faultsOfTopPage, textKeyPattern)

  for (const route of routes) {
    const url = urlOf(route, id)
    if (id !== undefined && url === urlOf(route)) continue
    // Some pages hand over to another at once, so their arrival is recorded, not polled.
    const arrival = await page.evaluateHandle(route => {
      const arrival = { isShown: false }
      const observer = new MutationObserver(() => {
        arrival.isShown =
          [...document.querySelectorAll<HTMLElement>('.page-view')].at(-1)?.dataset.route === route
        if (arrival.isShown) observer.disconnect()
      })
      observer.observe(document.body, { childList: true, subtree: true })
      return arrival
    }, route)
    async function open() {
      await go(url)
      await page.waitForFunction(arrival => arrival.isShown, arrival, { timeout: 5000 })
    }
    await vi.waitFor(open, 30_000) // again if the previous page's hand-over has cancelled it
    await expect.poll(faults, { message: url }).toEqual([])
    expect(takeProblems(), url).toEqual([])
  }
}

test.each<[string, AppOptions & { id?: string }]>([
  ['for a visitor', { signedIn: false, storage: { hasWatchedNewUserOnboarding: true } }],
  ['while the service fails', { prepare: failEveryCall }],
  ['without an id', { id: '' }],
  ['with a hostile id', { id: `../<img src=x onerror="throw 1">%'#/__proto__` }],
])('every page is usable %s', async (_, { id, ...options }) => {
  await visit(await openApp(options), builtRoutes, id)
})

test('every page is usable during a call, and none of them ends it', async () => {
  const app = await openApp()
  await visit(app, [callRoute])
  await app.page.getByRole('timer').waitFor()
  const { connection } = app.service.calls
  await visit(
    app,
    builtRoutes.filter(route => route !== callRoute),
  )
  await app.go('/pages/help/index')
  await app.page.locator('.call-bubble').waitFor()
  expect(app.service.calls.connection).toBe(connection)
})
