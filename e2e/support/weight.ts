import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'

/** kB (gzip) of script and style that the page has loaded so far; the texts of its language aside. */
export async function loadedWeight(page: Page): Promise<number> {
  const files = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(entry => entry.name)
      .filter(name => /\.(js|css)$/.test(name) && !/\/[a-z]{2}-[A-Z]{2}-[\w-]+\.js$/.test(name)),
  )
  const sizes = [...new Set(files)].map(
    async file => gzipSync(await (await fetch(file)).arrayBuffer()).length,
  )
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000
}
