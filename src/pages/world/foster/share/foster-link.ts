import { computed, shallowReactive } from 'vue'
import { api } from '@/api'
import type { FosterShareRequest } from '@/api/modules/foster'

/**
 * A link shows what it was made for, whatever is chosen later. So there is one link for each choice of contents,
 * and only the one for the current choice is ever handed out.
 */
export function createFosterLink(currentRequest: () => FosterShareRequest) {
  const urls = shallowReactive(new Map<string, string>())
  const requests = new Map<string, Promise<string>>()
  const signature = () => JSON.stringify(currentRequest())

  async function request(key: string) {
    const url = (await api.foster.createShare(currentRequest())).data?.url
    if (!url) throw new Error('the response has no link')
    urls.set(key, url)
    return url
  }

  return {
    /** Empty while the current choice has no link. */
    shareUrl: computed(() => urls.get(signature()) ?? ''),
    /** Requests the link once, and again after a failure. */
    ensureShare(): Promise<string> {
      const key = signature()
      const pending = requests.get(key) ?? request(key)
      requests.set(key, pending)
      pending.catch(() => requests.delete(key))
      return pending
    },
  }
}
