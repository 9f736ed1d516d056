/** The measure that every wall of cards has to meet. `card` is the selector of its cards. */
import type { Page } from 'playwright-core'
import { median } from '.'

/**
 * Each poll presses the button in the list's status, if there is one, until the status is gone.
 * The first card has to be there before: on a page that has not drawn its list yet, a missing
 * status would pass for the end.
 */
export async function loadAllPages(page: Page, card: string) {
  await page.locator(card).first().waitFor()
  await page.waitForFunction(
    () => {
      const more = document.querySelector('.paged-list .status')
      more?.querySelector('button')?.click()
      return !more
    },
    null,
    { timeout: 120_000 },
  )
}

const coversLoaded = (page: Page) =>
  page.evaluate(
    () => performance.getEntriesByType('resource').filter(({ name }) => name.includes('cover.svg')).length,
  )

/** Milliseconds between frames over the last 4,000 px of the wall. */
const scrollFrames = (page: Page) =>
  page.evaluate(async () => {
    const scroller = document.querySelector('.page-view:not([aria-hidden]) .page-scroll')!
    const nextFrame = () => new Promise<number>(requestAnimationFrame)
    // The 200 steps of 20 px below cover exactly these 4,000 px.
    scroller.scrollTop = scroller.scrollHeight - scroller.clientHeight - 4000
    // Lets the work caused by the jump finish before the first timestamp.
    for (let settle = 0; settle < 30; settle++) await nextFrame()
    const times = [await nextFrame()]
    while (times.length <= 200) {
      scroller.scrollTop += 20
      times.push(await nextFrame())
    }
    // 201 timestamps give 200 intervals; `times[index]` is the one before `time`, because the
    // slice shifted the indexes by one.
    return times.slice(1).map((time, index) => time - times[index])
  })

export async function measureScrolling(page: Page, card: string) {
  // Counted before the scrolling, which may load more.
  const covers = await coversLoaded(page)
  const frames = await scrollFrames(page)
  return {
    'covers loaded at the top': covers,
    'median frame': `${median(frames).toFixed(1)} ms`,
    'mean frame': `${(frames.reduce((sum, frame) => sum + frame) / frames.length).toFixed(1)} ms`,
    'cards in the DOM': await page.locator(card).count(),
  }
}
