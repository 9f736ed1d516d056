import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import { button, fingerOn } from '../support'

export const feedRoute = '/pages/world/index/index'

/** A card of the feed, by its title. */
export const card = (page: Page, title: string) => button(page, new RegExp(`^${title} `))

export const sentTo = (service: LocalService, route: LocalService['log'][number]['route']) =>
  service.log.filter(call => call.route === route).map(({ query, body }) => ({ ...query, ...body }))

/** The URL of the top page, with the parameters that the address bar leaves out. */
export const topUrl = (page: Page) => page.evaluate(() => decodeURIComponent(history.state.pages.at(-1)))

/** Drags from the upper half of the screen and returns the release. */
export async function drag(page: Page, deltaX: number, deltaY: number) {
  const touch = await fingerOn(page)
  await touch('touchStart', { x: 195, y: 350 })
  for (const part of [0.25, 0.5, 0.75, 1])
    await touch('touchMove', { x: 195 + deltaX * part, y: 350 + deltaY * part })
  return () => touch('touchEnd')
}

export const swipe = async (page: Page, deltaX: number, deltaY: number) =>
  (await drag(page, deltaX, deltaY))()
