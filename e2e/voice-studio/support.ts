import type { Locator, Page } from 'playwright-core'
import { button, chooseFiles, topPage, waitForPage } from '../support'
import type { AppOptions } from '../support/app'
import { openShop } from '../payment/support'

/** Opens a page of the voice studio, on an Android phone with a clock that the test can move. */
export const openStudio = (page = 'index', options: AppOptions = {}) =>
  openShop(`/pages/sound/vud/${page}`, { storage: { dollVoiceIntroSeenV1: '1' }, ...options })

export const card = (page: Page, name: string) => page.getByRole('group', { name, exact: true })

/** A silent WAV file: 8 kHz, 8 bits, mono. */
export function wav(seconds: number, name = 'take.wav') {
  const size = Math.round(seconds * 8000)
  const head = Buffer.from('RIFF....WAVEfmt ....................data....')
  const fields = { 4: 36 + size, 16: 16, 20: 0x10001, 24: 8000, 28: 8000, 32: 0x80001, 40: size }
  for (const [offset, value] of Object.entries(fields)) head.writeUInt32LE(value, Number(offset))
  return { name, mimeType: 'audio/wav', buffer: Buffer.concat([head, Buffer.alloc(size, 128)]) }
}

/** Makes the file inside the page, because sending it there takes many seconds. */
export async function chooseLargeFile(control: Locator, size: number) {
  const [chooser] = await Promise.all([control.page().waitForEvent('filechooser'), control.click()])
  await chooser.element().evaluate((input, size) => {
    const transfer = new DataTransfer()
    transfer.items.add(new File([new Uint8Array(size)], 'large.wav'))
    Object.assign(input, { files: transfer.files }).dispatchEvent(new Event('change'))
  }, size)
}

export async function chooseCloneFile(page: Page) {
  await waitForPage(page, 'pages/sound/vud/clone')
  await page.getByRole('radio', { name: '本地音频文件' }).click()
  await chooseFiles(button(page, '选择音频文件'), wav(12))
}

/** Uploads the audio that the clone page holds, and waits for the result. */
export async function cloneUntilReady(page: Page) {
  for (const name of ['下一步', '确认并上传', '开始克隆']) await button(page, name).click()
  await page.getByText('试听并保存').waitFor()
  while (!(await button(topPage(page), '保存音色').isVisible())) await page.clock.fastForward(1000)
}
