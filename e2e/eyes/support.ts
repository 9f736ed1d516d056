import type { Locator, Page } from 'playwright-core'
import { PNG } from 'pngjs'
import type { LocalService } from '../../service'
import { allAgents } from '../../service/agents'
import type { EyeFields } from '../../src/api/modules/agent'
import { button, openApp, pickFromAlbum, type ChosenFiles } from '../support'
import type { AppOptions } from '../support/app'
import { pictureFile } from '../support/pictures'

export const radio = (within: Page | Locator, name: string) =>
  within.getByRole('radio', { name, exact: true })
export const presetRow = (page: Page) => page.getByRole('group', { name: '眼柄预设' })

/** Opens the eyes tab of a private doll whose record has these fields. */
export async function openEyes(config: object = {}, options: AppOptions = {}) {
  const app = await openApp(options)
  const { page, service } = app
  const doll = allAgents(service).find(({ publishStatus, oriId }) => publishStatus === 2 && !oriId)!
  doll.config = { ...doll.config, binocularEnabled: true, ...config }
  await app.go(`/homeCom/role-config/index?agentId=${doll.agentId}`)
  await page.getByRole('tab', { name: '双目' }).click()

  /** Saves, and returns what was sent. */
  async function save() {
    const sent = page.waitForResponse(response => response.request().method() === 'PUT')
    await button(page, '保存配置').click()
    return (await sent).request().postDataJSON() as EyeFields
  }

  return { ...app, save }
}

export const irisFile = pictureFile('iris.png')

export async function pickFile(page: Page, opener: Locator, file: ChosenFiles) {
  await opener.click()
  await pickFromAlbum(page, file)
}

/** A stored PNG. `at` takes fractions of its size and returns red, green, blue and alpha. */
export function storedPicture(service: LocalService, path: string) {
  const { width, height, data } = PNG.sync.read(Buffer.from(service.files.get(path)!.bytes))
  function at(x: number, y: number) {
    const start = 4 * (Math.floor(y * height) * width + Math.floor(x * width))
    return [...data.subarray(start, start + 4)]
  }
  return { width, height, at }
}

/** Returns a function that gives the screen point at an offset from the element's centre. */
export async function around(element: Locator) {
  await element.evaluate(node => node.scrollIntoView({ block: 'center' }))
  await element.hover() // waits until it stands still and takes input
  const { x, y, width, height } = (await element.boundingBox())!
  return (right = 0, down = 0) => ({ x: x + width / 2 + right, y: y + height / 2 + down })
}

export async function drag(page: Page, ...[from, ...path]: { x: number; y: number }[]) {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  for (const { x, y } of path) await page.mouse.move(x, y)
  await page.mouse.up()
}
