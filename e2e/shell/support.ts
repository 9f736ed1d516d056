/*
 * Returns a function that reads the top page's route anew at each call, as polling needs.
 */
import type { Page } from 'playwright-core'
import { topPage } from '../support'

export const topRoute = (page: Page) => () => topPage(page).getAttribute('data-route')
