import { withQuery } from '@/api/http'
import { apiBaseUrl } from '@/config'
import { appTheme } from '@/utils/app/theme'

/** Whether this can be shown as it is; else it is the path of a stored picture. */
export const isPictureUrl = (path: string) =>
  /^(data:image\/|https?:|blob:|wxfile:|file:|\/static\/)/.test(path)

/** The URL of a stored picture. A value that is already a URL (including blob:) is returned unchanged. */
export function ossImageUrl(path?: string | null): string {
  if (!path || isPictureUrl(path)) return path ?? ''
  return withQuery(`${apiBaseUrl}/oss/image`, { objectPath: path })
}

/** Decodes a local picture; rejects when it cannot. For a remote one see `loadPicture` in utils/drawing. */
export async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = url
  await image.decode()
  return image
}

/** The default avatar. */
export const defaultAvatarUrl = (): string =>
  appTheme.value === 'night' ? '/static/theme/default-avatar-night.svg' : '/static/defUserImg.png'

/** The app's own doll, a full-length portrait that stands in for a doll without a picture. */
export const defaultDollUrl = (): string => `/static/home/figure-${appTheme.value}.svg`

/** Stands in for the cover of a story or of a card in the feed. */
export const defaultCoverUrl = (): string =>
  `/static/varIvazu/defIconActive${appTheme.value === 'night' ? 'Night' : ''}.png`

/** The sleeping doll of an empty list. */
export const idleDollUrl = (): string =>
  `/static/images/doll-idle${appTheme.value === 'night' ? '-night' : ''}.png`

const defaultAvatar = /(^|[/\\])(defUserImg\.png|default-avatar(-night)?\.(svg|png))($|[?#&])/i

/** Whether this is one of the default avatars. */
export function isDefaultAvatar(path?: string | null): boolean {
  const text = path?.trim() ?? ''
  if (/^data:image\//i.test(text)) return false
  try {
    return defaultAvatar.test(decodeURIComponent(text))
  } catch {
    return defaultAvatar.test(text)
  }
}
