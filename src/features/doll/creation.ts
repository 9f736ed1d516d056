import { api } from '@/api'
import type { NewAgent } from '@/api/modules/agent'
import { createOnce } from '@/utils/async/write'

/** Returns a function that creates a doll and resolves with its id. */
export const useDollCreation = () =>
  createOnce({
    async send(doll: NewAgent) {
      const { data } = await api.agent.createAgent(doll)
      if (!data) throw new Error('The response has no id')
      return { id: String(data) }
    },
    list: async () => (await api.agent.getAgentList()).data.map(({ agentId }) => ({ id: String(agentId) })),
  })
