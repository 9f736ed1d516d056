/** When a small vault and a very large one show their cards, and what a change of filter and a scrolled frame cost. */
import type { Page } from 'playwright-core'
import { launchBrowser, openAppIn } from '../../e2e/support/app'
import { samplePhoto } from '../../service/vault/pictures'
import { vaultOf, type StoredItem } from '../../service/vault/store'
import { median, slowDown, whenPainted } from './support'

/** Of every request, in ms. */
const latency = 100

/**
 * Categories alternate, so each of the two filters shows half of the items: 25 of 50, or 500 of
 * 1000.
 */
const itemAt = (index: number): StoredItem => ({
  id: index + 1,
  name: `娃物 ${index + 1}`,
  category: index % 2 ? '娃衣' : '头发',
  status: 'own',
  fullFen: 1000 + index,
  images: [samplePhoto(index % 2 ? 'dress' : 'wig', String(400_000 + index))],
})

/** Milliseconds of main-thread work for each step, up to the end of its frame. */
const costsOf = (page: Page, kind: 'filter' | 'scroll', steps: number) =>
  page.evaluate(
    async ({ kind, steps }) => {
      // Pages further down the stack may still be in the DOM, so only the view that is not hidden
      // is taken.
      const view = document.querySelector('.page-view:not([aria-hidden])')!
      const chips = ['娃衣', '头发'].map(name =>
        view.querySelector<HTMLElement>(`[data-category="${name}"]`)!,
      )
      const costs: number[] = []
      for (let step = 0; step < steps; step++) {
        // Starting inside a frame callback keeps the idle wait for the frame out of the cost.
        await new Promise(requestAnimationFrame)
        const start = performance.now()
        // Alternating between the two chips makes each click change the filter; a second click on
        // the same chip would measure something else.
        if (kind === 'filter') chips[step % 2].click()
        else view.querySelector('.page-scroll')!.scrollBy(0, 40)
        // A message posted from a frame callback arrives after that frame's layout and paint.
        const { port1, port2 } = new MessageChannel()
        await new Promise(resolve => {
          port1.onmessage = resolve
          port2.postMessage(null)
        })
        costs.push(performance.now() - start)
      }
      return costs
    },
    { kind, steps },
  )

async function measure(length: number) {
  const browser = await launchBrowser()
  const { page, service, go, close } = await openAppIn(browser, {
    storage: { dollVaultIntroSeenV1: '1' },
    async prepare(page, service) {
      vaultOf(service).items = Array.from({ length }, (_, index) => itemAt(index))
      await slowDown(page)
    },
  })
  // What the home page loads has to be finished before latency is added, or it would compete with
  // the vault's own requests.
  await page.waitForLoadState('networkidle')
  const network = await page.context().newCDPSession(page)
  // A throughput of -1 means no limit, so only the latency is emulated.
  const conditions = { offline: false, latency, downloadThroughput: -1, uploadThroughput: -1 }
  await network.send('Network.emulateNetworkConditions', conditions)
  // Taken from the page's clock, the one `whenPainted` reads. The difference holds only while `go`
  // does not reload the document, which would restart that clock.
  const start = await page.evaluate(() => performance.now())
  await go('/pages/world/vault/overview/index')
  const shown = await page.evaluate(whenPainted, '.item-card')
  await page.getByRole('article').locator('img').first().waitFor({ timeout: 120_000 })
  await page.getByRole('button', { name: '筛选' }).click()
  // Collected before the scrolling, which may have more pictures signed.
  const signed = service.log.flatMap(({ route, body }) =>
    route === 'POST /vault/image/sign' ? (body as { paths: string[] }).paths : [],
  )
  const scrolled = await costsOf(page, 'scroll', 100)
  // The scroll steps left the list up to 4,000 px down; the filters are measured from the top.
  await page.locator('.page-view:not([aria-hidden]) .page-scroll').evaluate(area => area.scrollTo(0, 0))
  const filtered = await costsOf(page, 'filter', 20)
  await close()
  await browser.close()
  // Scrolling is given as a mean because its work may fall in a few frames: 90 frames of 1 ms and
  // 10 of 21 ms have a median of 1 but a mean of 3.
  return {
    items: length,
    'cards shown': `${(shown! - start).toFixed(0)} ms`,
    'change of filter': `${median(filtered).toFixed(0)} ms`,
    'scrolled frame, mean': `${(scrolled.reduce((sum, cost) => sum + cost) / scrolled.length).toFixed(1)} ms`,
    'pictures signed at first': signed.length,
  }
}

export default async () => [await measure(50), await measure(1000)]
