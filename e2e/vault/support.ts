import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import type { LocalService } from '../../service'
import { vaultOf } from '../../service/vault/store'
import { openApp, pickFromAlbum, topPage } from '../support'
import type { AppOptions } from '../support/app'

/** Opens a vault page, such as "item/index?id=8001", on the sample vault and past the introduction. */
export const openVault = (route: string, options: AppOptions = {}) =>
  openApp({
    ...options,
    route: `/pages/world/vault/${route}`,
    storage: { dollVaultIntroSeenV1: '1', ...options.storage },
  })

export const card = (page: Page, name: string) => topPage(page).getByRole('article', { name, exact: true })
export const cardNames = (page: Page) =>
  topPage(page)
    .getByRole('article')
    .evaluateAll(cards => cards.map(card => card.ariaLabel))

export const storedItem = (service: LocalService, name: string) =>
  vaultOf(service).items.find(item => item.name === name)!

export function photo(width: number) {
  const png = new PNG({ width, height: 30 })
  png.data.fill(255)
  return { name: `${width}.png`, mimeType: 'image/png', buffer: PNG.sync.write(png) }
}

/** Picks a picture of each width from the album, once the app asks for the source. */
export const pickPhotos = (page: Page, ...widths: number[]) => pickFromAlbum(page, widths.map(photo))
