/** How long the cover generator blocks the page, for the full-size preview and for the thirty thumbnails. */
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { median, slowDown } from './support'

export default async () => {
  const browser = await launchBrowser()
  const { page, close } = await openAppIn(browser, {
    route: '/pages/world/story/editor/index?id=5001',
    prepare: slowDown,
  })
  // The click and the sampling share one call, so that no frame slips by between them while
  // Playwright sends a second command.
  const frames = await page.getByRole('button', { name: '生成图片' }).evaluate(async (entry: HTMLElement) => {
    const frames: { duration: number; hadPreview: boolean }[] = []
    entry.click()
    while (document.querySelectorAll('.template-tile img').length < 30) {
      const start = performance.now()
      // Read before the wait, so that the frame in which the preview appears still belongs to the
      // opening phase.
      const hadPreview = !!document.querySelector('.generator .preview img')
      // A blocked main thread delays this callback, so the block shows up as one long frame. For
      // example, 200 ms of drawing gives a duration of at least about 200 ms.
      await new Promise(requestAnimationFrame)
      frames.push({ duration: performance.now() - start, hadPreview })
    }
    return frames
  })
  await close()
  await browser.close()
  return [false, true].map(phase => {
    const durations = frames.filter(({ hadPreview }) => hadPreview === phase).map(({ duration }) => duration)
    return {
      phase: phase ? 'remaining thumbnails' : 'opening and preview',
      'total ms': Math.round(durations.reduce((sum, duration) => sum + duration, 0)),
      'median frame ms': Math.round(median(durations)),
      'longest frame ms': Math.round(Math.max(...durations)),
      'frames over 34 ms': durations.filter(duration => duration > 34).length,
    }
  })
}
