import { api } from '@/api'
import type { NewAgent } from '@/api/modules/agent'
import { addOnce } from '@/utils/async/write'

/** Returns a function that creates a doll and resolves with its id. */
export const useDollCreation = () =>
  addOnce(
    async (doll: NewAgent) => {
      const { data } = await api.agent.createAgent(doll)
      if (!data) throw new Error('The response has no id')
      return String(data)
    },
    async () => (await api.agent.getAgentList()).data.map(({ agentId }) => String(agentId)),
  )
