import { host } from './host'

/**
 * URLs come from the service and from links, so schemes that could run script, read local data or address an app's
 * inner parts are refused.
 */
export const unsafeScheme = /^(javascript|vbscript|data|blob|file|filesystem|content|intent|android-app):/i

function parseSafeUrl(link: string): URL | undefined {
  try {
    const url = new URL(link)
    return unsafeScheme.test(url.protocol) ? undefined : url
  } catch {
    return undefined
  }
}

/** Rejects also when the host throws. */
const openInHost = async (...target: [url: string, packageName?: string]) => host().openUrl!(...target)

/** Opens a URL outside the app: a web page, the store, a mail or phone link. False for an invalid or unsafe one. */
export function openExternal(link: string, onFail?: () => void): boolean {
  const url = parseSafeUrl(link)
  if (!url) return false
  if (host().openUrl) openInHost(url.href).catch(() => onFail?.())
  else if (url.protocol.startsWith('http')) open(url.href, '_blank', 'noopener')
  else location.href = url.href
  return true
}

/**
 * Tries the URLs in turn until one opens. A browser cannot tell whether another app took a URL, so it opens only the
 * last one.
 */
export async function openFirstExternal(candidates: { url: string; packageName?: string }[]): Promise<void> {
  if (!host().openUrl) return void openExternal(candidates.at(-1)?.url ?? '')
  for (const { url, packageName } of candidates.filter(({ url }) => parseSafeUrl(url))) {
    try {
      return await openInHost(url, packageName)
    } catch {
      // That app is not installed.
    }
  }
}
