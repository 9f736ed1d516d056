import { expect, test } from 'vitest'
import { openApp, setHidden } from '../support'
import { harness } from '../support/harness'

test('a page hears its scrolling and the app going to the background and back', async () => {
  const { page } = await openApp(harness('Hooks'))
  await page.getByRole('button', { name: 'scroll' }).click()
  for (const hidden of [true, false]) await setHidden(page, hidden)
  await expect.poll(() => page.locator('output').textContent()).toBe('500 show,hide,show')
})

test('back cancels a story confirm dialog, but nothing does while it is busy', async () => {
  const { page } = await openApp(harness('Hooks'))
  const dialog = page.getByRole('dialog', { name: 'Delete the chapter?' })
  await page.getByRole('button', { name: 'ask' }).click()
  await dialog.waitFor()
  await page.keyboard.press('Escape')
  await dialog.waitFor({ state: 'detached' })

  await page.getByRole('button', { name: 'ask' }).click()
  await dialog.getByRole('button', { name: 'yes' }).click()
  await page.keyboard.press('Escape')
  await page.touchscreen.tap(8, 700)
  expect(await dialog.getByRole('button', { name: 'no' }).isDisabled()).toBe(true)
})

test('the keyboard cannot press a button under the loading mask', async () => {
  const { page } = await openApp(harness('Hooks'))
  await page.getByRole('button', { name: 'save' }).press('Enter')
  await page.getByText('saving').waitFor()
  for (const key of ['Enter', 'Space']) await page.keyboard.press(key)
  expect(await page.locator('output').textContent()).toBe('0 show,save')
})

test('a page that cannot be rendered offers a retry and the way back', async () => {
  const { page, takeProblems } = await openApp(harness('Broken'))
  await page.getByRole('button', { name: '返回' }).waitFor()
  await page.getByRole('button', { name: '重试' }).click()
  await page.getByRole('button', { name: 'works' }).waitFor()
  expect(takeProblems()).toEqual([expect.stringContaining('broken')])
})

test('an error in a component and an unknown call are reported to the test', async () => {
  const { page, takeProblems } = await openApp(harness('Hooks'))
  await page.getByRole('button', { name: 'scroll' }).waitFor()
  await page.evaluate(() => {
    Element.prototype.scrollTo = () => {
      throw new Error('broken')
    }
  })
  await page.getByRole('button', { name: 'scroll' }).click()
  await page.evaluate(() => fetch('/chat/nowhere').then(() => {}))
  expect(takeProblems()).toEqual([expect.stringContaining('broken'), 'unknown call: GET /nowhere'])
})
