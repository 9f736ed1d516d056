import { gzipSync } from 'node:zlib'

/** kB (gzip) of the page's document and of the script, style and texts among these URLs. */
export async function weightOf(pageUrl: string, urls: string[]): Promise<number> {
  const files = urls.filter(url => /\.(js|css|json)$/.test(url))
  const sizes = [pageUrl, ...new Set(files)].map(
    async url => gzipSync(await (await fetch(url)).arrayBuffer()).length,
  )
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0) / 1000
}
