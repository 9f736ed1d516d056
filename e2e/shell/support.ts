import type { Page } from 'playwright-core'

export const top = (page: Page) => page.locator('.page-view:not([inert])')
export const topRoute = (page: Page) => () => top(page).getAttribute('data-route')
