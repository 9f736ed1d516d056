import { expect, test } from 'vitest'
import { openApp } from '../support'

test('the oldest supported browser shows the dolls; an older one shows a sentence', async () => {
  const without = (names: string) =>
    openApp({ locale: 'en-US', prepare: page => page.addInitScript(names.replace(/\S+/g, 'delete $&;')) })

  const oldest = await without('AbortSignal.timeout HTMLElement.prototype.inert Crypto.prototype.randomUUID')
  await oldest.page.getByRole('button', { name: 'Next doll' }).waitFor()

  const older = await without('Array.prototype.findLast')
  expect(await older.page.locator('body').innerText()).toMatch(/^Please update/)
  expect(older.service.log).toEqual([])
})
