import { proxyRefs, ref, watch } from 'vue'
import { openLogin } from '@/api/login'
import type { AgentQuota } from '@/api/modules/agent'
import { userStore } from '@/store/user'
import { fetchAgentQuota, showAgentQuotaGate } from '@/features/doll/agent-quota'
import { markHomeGuideAutoPending } from '@/features/onboarding/home-guide'
import type { Deck } from '../deck/deck'

const isFull = (quota: AgentQuota | null) => !!quota && quota.limit > 0 && quota.used >= quota.limit

/** Opens the add dialog, or the notice that the doll limit is reached. */
export function createAdding(deck: Deck, reload: () => Promise<void>) {
  const open = ref(false)
  let quota: AgentQuota | null = null
  const refreshQuota = async () => {
    quota = userStore.isLoggedIn() ? await fetchAgentQuota() : null
  }
  watch(() => deck.agents, refreshQuota) // after every load of the list, also one that changes nothing

  return proxyRefs({
    open,
    async start() {
      if (!userStore.isLoggedIn()) {
        if (!(await openLogin())) return
        if (deck.loading) await new Promise(resolve => watch(() => deck.loading, resolve, { once: true }))
        // A visitor's home page offers a first doll to everybody.
        if (deck.dolls.length || deck.failure) return
      }
      if (isFull(quota)) await refreshQuota() // the limit may have been raised since
      if (isFull(quota)) await showAgentQuotaGate({ quota })
      else open.value = true
    },
    /** Shows the new doll; the first one also starts the tour. */
    async finish({ agentId }: { agentId: string }) {
      if (!deck.dolls.length) markHomeGuideAutoPending(userStore.state.userInfo)
      await reload()
      deck.show(agentId)
    },
  })
}
