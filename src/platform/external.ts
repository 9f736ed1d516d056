import { host } from './host'

const unsafe = ['javascript:', 'data:', 'blob:', 'file:']

/**
 * Hands an address to the phone: a web page, the store, a mail or phone link. Addresses come from the service
 * and from links, so one that could run or read something here is refused.
 */
export function openExternal(link: string): boolean {
  let url: URL
  try {
    url = new URL(link)
  } catch {
    return false
  }
  if (unsafe.includes(url.protocol)) return false
  const { openUrl } = host()
  if (openUrl) openUrl(url.href)
  else if (url.protocol.startsWith('http')) open(url.href, '_blank', 'noopener')
  else location.href = url.href
  return true
}
