import { host } from './host'

const unsafe = ['javascript:', 'data:', 'blob:', 'file:']

/**
 * Opens a URL outside the app: a web page, the store, a mail or phone link. URLs come from the service and from
 * links, so schemes that could run script or read local data are refused.
 */
export function openExternal(link: string, onFail?: () => void): boolean {
  let url: URL
  try {
    url = new URL(link)
  } catch {
    return false
  }
  if (unsafe.includes(url.protocol)) return false
  const { openUrl } = host()
  if (openUrl) Promise.resolve(openUrl(url.href)).catch(() => onFail?.())
  else if (url.protocol.startsWith('http')) open(url.href, '_blank', 'noopener')
  else location.href = url.href
  return true
}
