import { loadImage, ossImageUrl } from '@/utils/media/images'

/** The bytes of a picture, given its URL or object path. Rejects when they do not arrive within `timeout` ms. */
export async function fetchPicture(source: string, timeout = 30_000): Promise<Blob> {
  const request = new AbortController()
  const timer = setTimeout(() => request.abort(), timeout)
  try {
    // A copy that an <img> left in the cache may lack the CORS headers.
    const response = await fetch(ossImageUrl(source.trim()), { signal: request.signal, cache: 'no-cache' })
    if (!response.ok) throw new Error(`the picture's request ended with status ${response.status}`)
    return await response.blob()
  } finally {
    clearTimeout(timer)
  }
}

/**
 * A picture to draw, or undefined when there is none or it fails or takes over 5 s. It is decoded from its bytes,
 * so another origin cannot block the export.
 */
export async function loadPicture(source?: string | Blob | null): Promise<HTMLImageElement | undefined> {
  if (!source) return
  let url = ''
  try {
    url = URL.createObjectURL(typeof source === 'string' ? await fetchPicture(source, 5000) : source)
    return await loadImage(url)
  } catch {
    return undefined
  } finally {
    URL.revokeObjectURL(url)
  }
}
