import { api } from '@/api'
import type { Id } from '@/api/call'
import type { NewAgent } from '@/api/modules/agent'
import { createOnce } from '@/utils/async/write'

const list = async () => (await api.agent.getAgentList()).data.map(({ agentId }) => ({ id: String(agentId) }))

/** Returns a function that creates a doll and resolves with its id. */
export const useDollCreation = () =>
  createOnce({
    async send(doll: NewAgent) {
      const { data } = await api.agent.createAgent(doll)
      if (!data) throw new Error('The response has no id')
      return { id: String(data) }
    },
    list,
  })

/** Returns a function that takes in a doll by its share code and resolves with the fostered copy's id. */
export const useDollFostering = () =>
  createOnce({
    async send(shareCode: string) {
      const { data } = await api.foster.bind(shareCode)
      if (!data?.agentId) throw new Error('The response has no id')
      return { id: data.agentId }
    },
    list,
  })

/** Returns a function that copies a public doll and resolves with the copy's id. */
export const useDollCopying = () =>
  createOnce({
    send: async (publicId: Id, agentName: string) => ({
      id: (await api.varIvazu.createVud(publicId, { agentName })).data,
    }),
    list,
  })
