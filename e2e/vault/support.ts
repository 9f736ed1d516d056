import type { Locator, Page } from 'playwright-core'
import { PNG } from 'pngjs'
import type { LocalService } from '../../service'
import { vaultOf } from '../../service/vault/store'
import { openApp, waitForTransient } from '../support'
import type { AppOptions } from '../support/app'

/** Opens a vault page, such as "item/index?id=8001", on the sample vault and past the introduction. */
export const openVault = (route: string, options: AppOptions = {}) =>
  openApp({
    ...options,
    route: `/pages/world/vault/${route}`,
    storage: { dollVaultIntroSeenV1: '1', ...options.storage },
  })

/** Covered pages keep their elements. */
export const topPage = (page: Page) => page.locator('.page-view:not([inert])')
export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })
export const dialog = (page: Page, name: string | RegExp) => page.getByRole('dialog', { name })
export const card = (page: Page, name: string) => topPage(page).getByRole('article', { name, exact: true })
export const cardNames = (page: Page) =>
  topPage(page)
    .getByRole('article')
    .evaluateAll(cards => cards.map(card => card.ariaLabel))

export const tapFor = (target: Locator, toast: string) =>
  Promise.all([waitForTransient(target.page(), 'body', toast), target.click()])

/** Keeps the pointer down until `result` shows. */
export async function hold(target: Locator, result: Locator) {
  await target.hover()
  await target.page().mouse.down()
  await result.waitFor()
  await target.page().mouse.up()
}

/** Holds back the requests to `url` until the returned function is called. */
export async function holdRequests(page: Page, url: string) {
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  await page.route(url, route => released.then(() => route.continue()))
  return release
}

export const sent = (service: LocalService, route: string) =>
  service.log.filter(call => call.route === route).map(({ body }) => body)
export const storedItem = (service: LocalService, name: string) =>
  vaultOf(service).items.find(item => item.name === name)!

/** Picks a picture of each width from the album, once the app asks for the source. */
export async function pickPhotos(page: Page, ...widths: number[]) {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, '从相册选择').click()])
  await chooser.setFiles(
    widths.map(width => {
      const png = new PNG({ width, height: 30 })
      png.data.fill(255)
      return { name: `${width}.png`, mimeType: 'image/png', buffer: PNG.sync.write(png) }
    }),
  )
}
