import { host } from './host'

const unsafe = ['javascript:', 'data:', 'blob:', 'file:']

/**
 * Hands an address to the phone: a web page, the store, a mail or phone link. Addresses come from the service
 * and from links, so one that could run or read something here is refused. `onFail` runs when the phone reports
 * that no app opens it.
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
