import { readFile } from 'node:fs/promises'
import jsQR from 'jsqr'
import type { Locator } from 'playwright-core'
import { PNG } from 'pngjs'
import type { LocalService } from '../../service'
import { findPerson } from '../../service/world/social'
import { sampleFriendId } from '../../service/state'
import { openApp, swipeFrom } from '../support'
import type { AppOptions } from '../support/app'

export const ownPage = '/pages/world/user/index'

/** The app of the second account, on the same service. */
export function openAsFriend(service: LocalService, options: AppOptions) {
  const friend = findPerson(service, sampleFriendId)!
  return openApp({ ...options, service, storage: { token: service.state.signIn(friend), userInfo: friend } })
}

export async function swipe(target: Locator, deltaX: number, deltaY = 0) {
  await target.click({ trial: true })
  const box = (await target.boundingBox())!
  await swipeFrom(target.page(), box.x + box.width / 2, box.y + box.height / 2, deltaX, deltaY)
}

/** Taps the target, and reads the size and the QR code of the picture that is saved. */
export async function savePicture(target: Locator) {
  const [download] = await Promise.all([target.page().waitForEvent('download'), target.click()])
  const { width, height, data } = PNG.sync.read(await readFile(await download.path()))
  // The code is near the bottom; reading only that part is much faster.
  const rows = 600
  const link = jsQR(new Uint8ClampedArray(data.subarray(-4 * width * rows)), width, rows)?.data ?? ''
  return { width, height, link }
}
