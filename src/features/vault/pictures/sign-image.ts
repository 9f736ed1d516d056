import { api } from '@/api'

/** The service signs for an hour. */
const cacheMs = 50 * 60_000
const displayable = /^(data:image\/|https?:|blob:|wxfile:|file:|\/static\/)/

const vaultImageUrlCache = new Map<string, { url: string; exp: number }>()
const vaultImageInFlight = new Map<string, Promise<string>>()
let nextBatch: { paths: string[]; urls: Promise<Record<string, string>> } | undefined

/** The URL if it needs no request. */
export function knownVaultImageUrl(path: string): string | undefined {
  if (!path || displayable.test(path)) return path
  const cached = vaultImageUrlCache.get(path)
  return cached && cached.exp > Date.now() ? cached.url : undefined
}

/**
 * The displayable URL of a stored picture, or an empty text; never rejects. All paths asked for in one
 * synchronous run share one request.
 */
export async function signVaultImage(path?: string | null): Promise<string> {
  if (!path) return ''
  return knownVaultImageUrl(path) ?? vaultImageInFlight.get(path) ?? enqueue(path)
}

function enqueue(path: string): Promise<string> {
  nextBatch ??= { paths: [], urls: Promise.resolve().then(flushVaultImageSignQueue) }
  nextBatch.paths.push(path)
  const signed = nextBatch.urls.then(({ [path]: url }) => {
    vaultImageInFlight.delete(path)
    if (url) vaultImageUrlCache.set(path, { url, exp: Date.now() + cacheMs })
    return url || ''
  })
  vaultImageInFlight.set(path, signed)
  return signed
}

async function flushVaultImageSignQueue(): Promise<Record<string, string>> {
  const { paths } = nextBatch!
  nextBatch = undefined
  const reply = await api.vault.signImages(paths).catch(() => undefined)
  return reply?.data ?? {}
}
