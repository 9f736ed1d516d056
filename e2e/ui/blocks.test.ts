import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { button, openApp, swipeFrom } from '../support'
import { harness } from '../support/harness'

/** Scrolls until the text is there. */
async function scrollTo(page: Page, text: string, step = 600) {
  await page.mouse.move(200, 400)
  const target = page.getByText(text, { exact: true })
  await expect.poll(() => page.mouse.wheel(0, step).then(() => target.count()), { timeout: 20_000 }).toBe(1)
}

test.each([false, true])(
  'a paged list recovers from failures and stays small (own scrolling: %s)',
  async ownScroll => {
    const { page } = await openApp(harness('Lists', { ownScroll, failing: [1, 3, 5] }))
    await button(page, '重试').click()
    await button(page, 'Row 1').waitFor()

    await scrollTo(page, '重试')
    await button(page, '重试').click()
    await page.getByText('Pages 1,1,2,2').waitFor()
    await scrollTo(page, '重试')
    await button(page, '重试').click()
    await scrollTo(page, '没有更多了')
    await page.getByText('Pages 1,1,2,2,3,3,4,5,6,7,8,9,10', { exact: true }).waitFor()
    await expect.poll(() => page.getByRole('button', { name: /^Row/ }).count()).toBeLessThan(80)
    await scrollTo(page, 'Row 1', -2000)
  },
)

test('a list that fails to refresh says so and keeps its rows', async () => {
  const { page } = await openApp(harness('Lists', { ownScroll: true, failing: [2] }))
  await button(page, 'Row 1').waitFor()
  await button(page, 'Refresh').click()
  await page.getByRole('alert').getByText('加载失败').waitFor()
  expect(await button(page, 'Row 1').isVisible()).toBe(true)
})

test.each([false, true])(
  'a row takes the swipe that can move it, and the pager the others (own scrolling: %s)',
  async ownScroll => {
    const { page } = await openApp(harness('Lists', { ownScroll }))
    const row = button(page, 'Row 2')
    const y = (await row.boundingBox())!.y + 20
    const rowLeft = async () => (await row.boundingBox())!.x

    for (const tapped of [y, y + 52]) {
      await swipeFrom(page, 300, y, -160)
      await expect.poll(rowLeft).toBeLessThan(-70)
      await page.touchscreen.tap(100, tapped) // only closes it, also on the next row
      await expect.poll(rowLeft).toBe(0)
    }
    await page.getByText('Tapped nothing').waitFor()

    await swipeFrom(page, 300, y, -160)
    await expect.poll(rowLeft).toBeLessThan(-70)
    await button(page, 'Delete Row 2').click()
    await row.waitFor({ state: 'detached' })

    await page.getByRole('tab', { name: 'Other' }).click()
    await swipeFrom(page, 100, 300, 200)
    await page.getByRole('tab', { name: 'Rows', selected: true }).waitFor()
    await button(page, 'Row 1').click()
    await page.getByText('Tapped Row 1').waitFor()
  },
)

test('the pickers change a value only when confirmed, by mouse and by keyboard', async () => {
  const { page } = await openApp(harness('Pickers'))
  await button(page, 'Wed Jan 31 2024').click()
  await button(page, '2025年').click()
  await button(page, '取消').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await button(page, 'Wed Jan 31 2024').click()
  await button(page, '1月').press('ArrowDown')
  await page.getByRole('button', { name: '29日', pressed: true }).waitFor()
  await button(page, '完成').click()
  await button(page, 'Thu Feb 29 2024').waitFor()
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await button(page, 'Size unknown').click()
  await button(page, 'large').dragTo(button(page, 'small'))
  await button(page, '完成').click()
  await button(page, 'Size large').click()
  const medium = button(page, 'medium')
  // A click during which the mouse moves a little.
  await medium.dragTo(medium, { sourcePosition: { x: 20, y: 20 }, targetPosition: { x: 20, y: 23 } })
  await button(page, '完成').click()
  await button(page, 'Size medium').waitFor()
})
