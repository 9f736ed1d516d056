import type { Page } from 'playwright-core'
import type { LocalService } from '../../service'
import { captchasOf } from '../../service/routes/user'

export const travelOf = (service: LocalService) =>
  [...captchasOf(service).puzzles.values()].at(-1)!.travel ?? 0

/** Drags the captcha's handle to the solution, or misses it by `missBy` px. */
export async function drag(page: Page, service: LocalService, missBy = 0) {
  const handle = page.getByRole('slider')
  await handle.hover() // once it has stopped sliding in
  const { x, y, width, height } = (await handle.boundingBox())!
  await page.mouse.down()
  await page.mouse.move(x + width / 2 + travelOf(service) + missBy, y + height / 2 + 3, { steps: 8 })
  await page.mouse.up()
}
