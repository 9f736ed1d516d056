import { api } from '@/api'
import type { Id } from '@/api/call'
import type { NewAgent } from '@/api/modules/agent'
import { addOnce } from '@/utils/async/write'

const fetchDollIds = async () => (await api.agent.getAgentList()).data.map(({ agentId }) => String(agentId))

/** Returns a function that creates a doll and resolves with its id. */
export const useDollCreation = () =>
  addOnce(async (doll: NewAgent) => {
    const { data } = await api.agent.createAgent(doll)
    if (!data) throw new Error('The response has no id')
    return String(data)
  }, fetchDollIds)

/** Returns a function that copies a public doll and resolves with the copy's id. */
export const useDollCopying = () =>
  addOnce(
    async (publicId: Id, agentName: string) => (await api.varIvazu.createVud(publicId, { agentName })).data,
    fetchDollIds,
  )
