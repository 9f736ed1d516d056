import type { Request } from 'playwright-core'
import { expect, vi } from 'vitest'
import type { Route } from '../../src/shell/routes'
import type { Opened } from '../support/app'
import { faultsOfTopPage, textKeyPattern } from './page-faults'
import { urlOf } from './routes'

/** The time limit of a test that visits every page, on a busy machine. */
export const everyPage = { timeout: 480_000 }

export const isCall = (request: Request) =>
  request.resourceType() === 'fetch' && request.url().includes('/chat/')

interface Visit {
  /** Takes the place of every sample id. */
  id?: string
  /** Runs on each page once it has settled. */
  check?: (route: Route) => Promise<void>
}

/** Opens the pages one on top of the other. Each must settle, show something and have a way back. */
export async function visit({ page, go, takeProblems }: Opened, routes: Route[], { id, check }: Visit = {}) {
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
    await check?.(route)
    expect(takeProblems(), url).toEqual([])
  }
}
