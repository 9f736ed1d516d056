/*
 * Measures once the first heading shows, so that the weight covers what this screen needed.
 */
import { expect, test } from 'vitest'
import { openApp } from '../support'
import { loadedWeight } from '../support/weight'

test('the first screen needs at most 110 kB of script and style', async () => {
  const { page } = await openApp()
  await page.locator('h1').first().waitFor()
  expect(await loadedWeight(page)).toBeLessThan(110)
})
