import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'

/** kB (gzip) of the document, script, style and texts that the page requested before `until` (its own clock). */
export async function loadedWeight(page: Page, until = Infinity): Promise<number> {
  const requests = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name, startTime }) => ({ name, startTime })),
  )
  const files = requests.filter(({ name, startTime }) => startTime < until && /\.(js|css|json)$/.test(name))
  const sizes = [page.url(), ...new Set(files.map(file => file.name))].map(
    async url => gzipSync(await (await fetch(url)).arrayBuffer()).length,
  )
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000
}
