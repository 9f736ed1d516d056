import { withQuery } from '@/api/http'
import { apiBaseUrl } from '@/config'
import { toFile } from '@/platform/images'
import { appTheme } from '@/utils/app/theme'

/** The address of a stored picture. What is an address already (a local file's is a blob: one) stays. */
export function ossImageUrl(path?: string | null): string {
  if (!path || /^(data:image\/|https?:|blob:|wxfile:|file:|\/static\/)/.test(path)) return path ?? ''
  return withQuery(`${apiBaseUrl}/oss/image`, { objectPath: path })
}

/** What an image element can show; empty when there is no picture. */
export const resolveImageSource = async (source?: string | null) => ossImageUrl(source?.trim())

/** Decodes a local picture; rejects when it cannot. For a remote one see `loadPicture` in utils/drawing. */
export async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = url
  await image.decode()
  return image
}

const localFiles = new Map<string, string>()

/**
 * Writes an inline picture to a local file that lasts as long as the app runs. Anything else stays as it is.
 * The quality goes from 1 to 100.
 */
export async function dataUrlToLocalFile(
  source: string,
  { format, quality = 50 }: { format?: 'jpg' | 'png'; quality?: number } = {},
): Promise<string> {
  const own = /^data:image\/([\w.+-]+);base64,/i.exec(source)?.[1]
  if (!own) return source
  const type = `image/${(format ?? own).toLowerCase().replace(/^jpg$/, 'jpeg')}`
  const key = `${type}:${quality}:${source}`
  const known = localFiles.get(key)
  if (known) return known
  const image = await loadImage(source)
  const file = await toFile(image, image.naturalWidth, image.naturalHeight, 'image', type, quality / 100)
  const address = URL.createObjectURL(file)
  localFiles.set(key, address)
  return address
}

/** Like `resolveImageSource`, but a long inline picture becomes a short address. */
export const resolveImageSourceAsFile = async (source?: string | null) =>
  dataUrlToLocalFile(await resolveImageSource(source))

/** The app's own picture for people without one. */
export const defaultAvatarUrl = (): string =>
  appTheme.value === 'night' ? '/static/theme/default-avatar-night.svg' : '/static/defUserImg.png'

const defaultAvatar = /(^|[/\\])(defUserImg\.png|default-avatar(-night)?\.(svg|png))($|[?#&])/i

/** One of the app's own pictures for people without a picture. */
export function isDefaultAvatar(path?: string | null): boolean {
  const text = path?.trim() ?? ''
  if (/^data:image\//i.test(text)) return false
  try {
    return defaultAvatar.test(decodeURIComponent(text))
  } catch {
    return defaultAvatar.test(text)
  }
}

/**
 * Works through a list with at most `limit` items under way, as long as `goOn` says so. A failed item ends its
 * own line of work only. Never rejects.
 */
export async function runWithConcurrency<T>(
  items: readonly T[],
  limit: number,
  work: (item: T) => Promise<unknown>,
  goOn: () => boolean = () => true,
): Promise<void> {
  const rest = [...items]
  const line = async () => {
    while (rest.length && goOn()) await work(rest.shift()!)
  }
  await Promise.allSettled(Array.from({ length: Math.min(limit, rest.length) }, line))
}
