import { uploadHeaders } from '@/api/http'
import { apiBaseUrl } from '@/config'
import { loadImage, ossImageUrl } from '@/utils/media/images'

export class DownloadError extends Error {}

const absolute = (url: string) => new URL(url, location.href).href
const isServiceUrl = (url: string) => absolute(url).startsWith(absolute(`${apiBaseUrl}/`))

/**
 * The bytes of a picture, given its URL or object path. Rejects when they do not arrive within `timeout` ms, or an
 * error message comes in their place. `withLogin` sends the login token, but only to the service itself.
 */
export async function fetchPicture(
  source: string,
  { timeout = 30_000, withLogin = false } = {},
): Promise<Blob> {
  const url = ossImageUrl(source.trim())
  const headers = withLogin && isServiceUrl(url) ? uploadHeaders() : undefined
  const request = new AbortController()
  const timer = setTimeout(() => request.abort(), timeout)
  try {
    // A copy that an <img> left in the cache may lack the CORS headers.
    const response = await fetch(url, { headers, signal: request.signal, cache: 'no-cache' })
    if (!response.ok) throw new DownloadError(`download image failed: ${response.status}`)
    const picture = await response.blob()
    if (/json|html/.test(picture.type)) throw new Error('The response is no picture')
    return picture
  } finally {
    clearTimeout(timer)
  }
}

/** The picture as a file, to be saved: "avatar" becomes "avatar-1767225600000.jpg". */
export async function fetchPictureFile(
  source: string,
  name: string,
  options?: Parameters<typeof fetchPicture>[1],
) {
  const picture = await fetchPicture(source, options)
  const extension = /^image\/(\w+)/.exec(picture.type)?.[1].replace('jpeg', 'jpg') ?? 'jpg'
  return new File([picture], `${name}-${Date.now()}.${extension}`, { type: picture.type })
}

/**
 * A picture to draw, or undefined when there is none or it fails or takes over 5 s. It is decoded from its bytes,
 * so another origin cannot block the export.
 */
export async function loadPicture(source?: string | Blob | null): Promise<HTMLImageElement | undefined> {
  if (!source) return
  let url = ''
  try {
    url = URL.createObjectURL(
      typeof source === 'string' ? await fetchPicture(source, { timeout: 5000 }) : source,
    )
    return await loadImage(url)
  } catch {
    return undefined
  } finally {
    URL.revokeObjectURL(url)
  }
}
