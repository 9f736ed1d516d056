import { proxyRefs, ref } from 'vue'

/** What the user is writing. */
export function createComposer() {
  return proxyRefs({ draft: ref('') })
}
