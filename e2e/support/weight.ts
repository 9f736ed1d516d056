import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'

/** kB (gzip) of the page's document and of the script, style and texts among these URLs. */
export async function weightOf(page: Page, urls: string[]): Promise<number> {
  const files = urls.filter(url => /\.(js|css|json)$/.test(url))
  const sizes = [page.url(), ...new Set(files)].map(
    async url => gzipSync(await (await fetch(url)).arrayBuffer()).length,
  )
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000
}

/** The weight of what the page requested before `until` (its own clock). A fake clock hides all requests from it. */
export async function loadedWeight(page: Page, until = Infinity): Promise<number> {
  const requests = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name, startTime }) => ({ name, startTime })),
  )
  return weightOf(
    page,
    requests.filter(({ startTime }) => startTime < until).map(({ name }) => name),
  )
}
