import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import type { Route } from '../../src/api/routes'
import { waitForTransient } from '../support'

/** Runs a step and waits for the toast that it causes. */
export const expectToast = (page: Page, text: string, step: () => Promise<unknown>) =>
  Promise.all([waitForTransient(page, '.app-toast', text), step()])

export const bodiesOf = (service: LocalService, route: Route) =>
  service.log.filter(call => call.route === route).map(call => call.body)
