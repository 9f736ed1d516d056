import { reactive } from 'vue'
import { api } from '@/api'
import type { AgentRecord } from '@/api/modules/agent'
import { agentIdOf, isOriginalDoll } from './doll'
import { userStore } from '@/store/user'

/** The number of foster parents of each of the user's own dolls, fetched once per doll. */
export function createFosterCounts() {
  const counts = reactive<Record<string, number>>({})
  const asked = new Set<string>()

  async function loadOne(agentId: string) {
    if (!agentId || asked.has(agentId)) return
    asked.add(agentId)
    try {
      const { data } = await api.foster.list(agentId)
      counts[agentId] = Array.isArray(data) ? data.length : 0
    } catch {
      asked.delete(agentId) // the next opening tries again
    }
  }

  return {
    counts,
    load(agents: readonly AgentRecord[]) {
      if (userStore.isLoggedIn())
        for (const agent of agents.filter(isOriginalDoll)) void loadOne(agentIdOf(agent))
    },
  }
}
