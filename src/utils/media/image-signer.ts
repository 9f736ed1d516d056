import { isPictureUrl } from './images'

/** The service signs for an hour. */
const cacheMs = 50 * 60_000

type SignedUrls = Record<string, string>

/** Turns stored pictures' paths into displayable URLs through a signing call, and caches them. */
export function createImageSigner(request: (paths: string[]) => Promise<{ data: SignedUrls | null }>) {
  const cache = new Map<string, { url: string; exp: number }>()
  const inFlight = new Map<string, Promise<string>>()
  let nextBatch: { paths: string[]; urls: Promise<SignedUrls> } | undefined

  /** The URL if it needs no request. */
  function known(path: string): string | undefined {
    if (!path || isPictureUrl(path)) return path
    const cached = cache.get(path)
    return cached && cached.exp > Date.now() ? cached.url : undefined
  }

  /** The URL, or an empty text; never rejects. All paths asked for in one synchronous run share one request. */
  async function sign(path?: string | null): Promise<string> {
    if (!path) return ''
    return known(path) ?? inFlight.get(path) ?? enqueue(path)
  }

  function enqueue(path: string): Promise<string> {
    nextBatch ??= { paths: [], urls: Promise.resolve().then(flush) }
    nextBatch.paths.push(path)
    const signed = nextBatch.urls.then(({ [path]: url }) => {
      inFlight.delete(path)
      if (url) cache.set(path, { url, exp: Date.now() + cacheMs })
      return url || ''
    })
    inFlight.set(path, signed)
    return signed
  }

  async function flush(): Promise<SignedUrls> {
    const { paths } = nextBatch!
    nextBatch = undefined
    const reply = await request(paths).catch(() => undefined)
    return reply?.data ?? {}
  }

  return { known, sign }
}
