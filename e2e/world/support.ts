import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import type { Route } from '../../src/api/routes'
import { button, dragFrom, requestsTo } from '../support'

export const feedRoute = '/pages/world/index/index'

/** A card of the feed, by its title. */
export const card = (page: Page, title: string) => button(page, new RegExp(`^${title} `))

export const sentTo = (service: LocalService, route: Route) =>
  requestsTo(service, route).map(({ query, body }) => ({ ...query, ...body }))

/** The URL of the top page, with the parameters that the address bar leaves out. */
export const topUrl = (page: Page) => page.evaluate(() => decodeURIComponent(history.state.pages.at(-1)))

/** Drags from the upper half of the screen and returns the release. */
export const drag = (page: Page, deltaX: number, deltaY: number) => dragFrom(page, 195, 350, deltaX, deltaY)

export const swipe = async (page: Page, deltaX: number, deltaY: number) =>
  (await drag(page, deltaX, deltaY))()
