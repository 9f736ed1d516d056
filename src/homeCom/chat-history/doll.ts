import { computed, proxyRefs } from 'vue'
import { api } from '@/api'
import { t } from '@/texts'
import { useLoader } from '@/utils/async/loader'
import { firstTextField } from './records'

const pictureFields = ['agentLogo', 'avatar', 'avatarUrl', 'logo', 'imageUrl']

/** The doll's name and picture: those of the query until its configuration has arrived. */
export function useHistoryDoll(query: { agentId?: string; agentName?: string; avatar?: string }) {
  const config = useLoader(async (id: string) => (await api.agent.getAgentConfig(id)).data)
  if (query.agentId) void config.load(query.agentId)

  return proxyRefs({
    name: computed(() => query.agentName || config.data?.agentName || t('agent.agentName')),
    avatar: computed(() => (config.data ? firstTextField(config.data, pictureFields) : query.avatar)),
  })
}
