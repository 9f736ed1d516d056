import type { Locator, Page } from 'playwright-core'
import { topPage } from '../support'

export const editorRoute = 'diyVudPage/avatar/detail'

export const whenIdle = (page: Page) =>
  page
    .getByRole('status')
    .filter({ hasText: /模型中/ })
    .waitFor({ state: 'detached', timeout: 60_000 })

/** The editor refuses a part while it loads anything. */
export async function tapWhenIdle(control: Locator) {
  await control.waitFor()
  await whenIdle(control.page())
  await control.click()
}

export const pressed = (page: Page, name: string | RegExp) =>
  topPage(page).getByRole('button', { name, pressed: true })
